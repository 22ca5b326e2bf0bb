import { schemaResolver, type Schema, type Schemas } from '../../demo-backend/contract'
import { extended, joinFields, recordOf, union } from './schemas'

/** Joins what several places of the page send or read in the same call. */
export function schemaJoiner(named: Schemas) {
  const resolved = schemaResolver(named)
  const sizeOf = (schema: Schema) => Object.keys(resolved(schema).properties!).length
  const areAlike = ([first, ...others]: Schema[]) =>
    others.every((one) => JSON.stringify(one) === JSON.stringify(first))

  /** One record for all that is sent, also by a place that sends one of several records. A field that some lack is optional. */
  function joinRequests(sent: Schema[]): Schema {
    const choices = sent.flatMap((one) => one.anyOf ?? one)
    if (areAlike(choices)) return choices[0]
    const record = joinFields(choices.map(resolved))
    return sizeOf(record) ? record : union(sent)
  }

  /** The named record that has the most of what is read, and what it lacks. */
  function joinAnswers(answers: Schema[]): Schema {
    if (areAlike(answers)) return answers[0]
    const entries = answers.flatMap(({ items }) => items ?? [])
    if (entries.length) return { type: 'array', items: joinAnswers(entries) }
    const joined = joinFields(answers.map(resolved))
    if (!sizeOf(joined)) return union(answers)
    const [largest] = answers.filter(({ $ref }) => $ref).sort((one, other) => sizeOf(other) - sizeOf(one))
    const known = largest ? resolved(largest).properties! : {}
    const rest = Object.entries(joined.properties!)
      .filter(([name]) => !known[name])
      .map(([name, { description }]): [string, Schema] => {
        const read = answers.flatMap((one) => resolved(one).properties![name] ?? [])
        return [name, { ...joinAnswers(read), ...(description && { description }) }]
      })
    const required = answers.flatMap((one) => resolved(one).required!)
    const optional = rest.map(([name]) => name).filter((name) => !required.includes(name))
    return rest.length ? extended(largest ? [largest] : [], recordOf(Object.fromEntries(rest), optional)) : largest
  }

  return { resolved, joinRequests, joinAnswers }
}
