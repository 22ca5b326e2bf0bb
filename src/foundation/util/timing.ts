/** Runs the function with the last call's `this` and arguments once there has been no call for `delay` milliseconds. */
export function debounce<This, Args extends unknown[]>(run: (this: This, ...args: Args) => unknown, delay = 500) {
  let timer: ReturnType<typeof setTimeout>
  return function (this: This, ...args: Args) {
    clearTimeout(timer)
    timer = setTimeout(() => run.apply(this, args), delay)
  }
}

export function sleep(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds))
}
