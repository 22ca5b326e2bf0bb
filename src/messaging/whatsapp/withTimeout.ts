/** Nobody answered in time; what was asked for may still be done. */
export class NoAnswer extends Error {}

/** The work isn't stopped; it may still end later. */
export function withTimeout<Result>(work: Promise<Result>, milliseconds = 30_000): Promise<Result> {
  let timer: ReturnType<typeof setTimeout>
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new NoAnswer('timeout')), milliseconds)
  })
  return Promise.race([work, limit]).finally(() => clearTimeout(timer))
}
