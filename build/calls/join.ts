import { kind, mergeFields, recordKind, type Field, type Kind, type NamedRecord, type RecordKind } from './kinds'

/** Joins what several places of the page send or read in the same call. */
export function kindJoiner(records: Map<string, NamedRecord>) {
  const fieldsOf = ({ includes, fields }: RecordKind): Map<string, Field> =>
    new Map([...includes.flatMap((name) => [...fieldsOf(records.get(name)!)]), ...fields])

  /** The fields of all records that a kind may be. */
  function allFields({ names, record }: Kind) {
    const named = [...names].flatMap((name) => records.get(name) ?? [])
    return mergeFields([...named, ...(record ? [record] : [])].map(fieldsOf))
  }

  const sketch = (one: Kind) =>
    JSON.stringify([one.names, one.record, one.entries], (key, value) =>
      key === 'parameter' ? undefined : value instanceof Set || value instanceof Map ? [...value] : value,
    )
  const areAlike = ([first, ...others]: Kind[]) => others.every((one) => sketch(one) === sketch(first))

  /** A field that some places don't send is optional. */
  function joinSent(sent: Kind[]): Kind {
    if (areAlike(sent)) return sent[0]
    const fields = mergeFields(sent.map(allFields))
    return fields.size ? recordKind(fields) : kind(...sent.flatMap(({ names }) => [...names]))
  }

  /** The named record that has the most of what is read, and what it lacks. */
  function joinAnswers(answers: Kind[]): Kind {
    if (areAlike(answers)) return answers[0]
    const names = answers.flatMap((one) => [...one.names])
    const entries = answers.flatMap((one) => one.entries ?? [])
    const joined: Kind = {
      ...kind(...names.filter((name) => !records.has(name))),
      entries: entries.length ? joinAnswers(entries) : undefined,
    }
    const sizeOf = (name: string) => allFields(kind(name)).size
    const [largest] = names.filter((name) => records.has(name)).sort((one, other) => sizeOf(other) - sizeOf(one))
    const known = largest ? allFields(kind(largest)) : new Map()
    const rest = [...mergeFields(answers.map(allFields))]
      .filter(([name]) => !known.has(name))
      .map(([name, field]): [string, Field] => {
        const read = answers.flatMap((one) => allFields(one).get(name) ?? [])
        return [name, { ...field, ...joinAnswers(read) }]
      })
    if (largest && !rest.length) joined.names.add(largest)
    else if (rest.length) joined.record = { includes: largest ? [largest] : [], fields: new Map(rest) }
    return joined
  }

  return { allFields, joinSent, joinAnswers }
}
