/** There was no answer in time; the work may still be done later. */
export class NoAnswer extends Error {}

/** Stops waiting after the time limit, but doesn't stop the work. */
export function withTimeout<Result>(work: Promise<Result>, milliseconds = 30_000): Promise<Result> {
  let timer: ReturnType<typeof setTimeout>
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new NoAnswer('timeout')), milliseconds)
  })
  return Promise.race([work, limit]).finally(() => clearTimeout(timer))
}
