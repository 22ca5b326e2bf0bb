import type { Answer } from '../../server/reply'

type Asked = Record<string, Promise<Answer<unknown>> | undefined>
type Found<Part> = Part extends Promise<{ data?: infer Data }> ? NonNullable<Data> : undefined

/**
 * Joins the answers that a form needs into one: `combineAnswers({ lists: getLists(), stored: id ? getRecord(id) : undefined })`. If one
 * of them fails, all do: without its record, the form would store a second one.
 */
export async function combineAnswers<Parts extends Asked>(
  parts: Parts,
): Promise<Answer<{ [Name in keyof Parts]: Found<Parts[Name]> }>> {
  const answers = await Promise.all(Object.values(parts))
  const missing = answers.find((answer) => answer && (answer.data ?? null) === null)
  if (missing) return { ok: false, text: missing.text }
  const found = Object.keys(parts).map((name, index) => [name, answers[index]?.data])
  return { ok: true, data: Object.fromEntries(found) }
}
