import { schemaReader, type Schema, type Schemas } from '../../demo-backend/contract'
import { extended, joinFields, recordOf, union } from './schemas'

/** Joins what several places of the page send or read in the same call. */
export function schemaJoiner(named: Schemas) {
  const whole = schemaReader(named)
  const sizeOf = (schema: Schema) => Object.keys(whole(schema).properties!).length
  const areAlike = ([first, ...others]: Schema[]) =>
    others.every((one) => JSON.stringify(one) === JSON.stringify(first))

  /** A field that some places don't send is optional. */
  function joinSent(sent: Schema[]): Schema {
    if (areAlike(sent)) return sent[0]
    const record = joinFields(sent.map(whole))
    return sizeOf(record) ? record : union(sent)
  }

  /** The named record that has the most of what is read, and what it lacks. */
  function joinAnswers(answers: Schema[]): Schema {
    if (areAlike(answers)) return answers[0]
    const entries = answers.flatMap(({ items }) => items ?? [])
    if (entries.length) return { type: 'array', items: joinAnswers(entries) }
    const joined = joinFields(answers.map(whole))
    if (!sizeOf(joined)) return union(answers)
    const [largest] = answers.filter(({ $ref }) => $ref).sort((one, other) => sizeOf(other) - sizeOf(one))
    const known = largest ? whole(largest).properties! : {}
    const rest = Object.entries(joined.properties!)
      .filter(([name]) => !known[name])
      .map(([name, { description }]): [string, Schema] => {
        const read = answers.flatMap((one) => whole(one).properties![name] ?? [])
        return [name, { ...joinAnswers(read), ...(description && { description }) }]
      })
    const required = answers.flatMap((one) => whole(one).required!)
    const optional = rest.map(([name]) => name).filter((name) => !required.includes(name))
    return rest.length ? extended(largest ? [largest] : [], recordOf(Object.fromEntries(rest), optional)) : largest
  }

  return { whole, joinSent, joinAnswers }
}
