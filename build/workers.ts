import { availableParallelism, totalmem } from 'node:os'

// A container may have less memory than its machine.
const gigabytes = Math.min(totalmem(), process.constrainedMemory() || Infinity) / 2 ** 30

/** How many tests run at once. With a single process, Vitest would run the tests of all screens in one window. */
export const workers = Math.max(2, Math.min(availableParallelism() - 1, Math.floor(gigabytes) - 2))
