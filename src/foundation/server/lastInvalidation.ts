import { shallowRef } from 'vue'

/**
 * What may make wrong what the user sees elsewhere: a request that has stored something, with the time at which it was sent; a
 * message to him, with the record that it is about; something lost: messages, or a request that may have stored something.
 */
export const lastInvalidation = shallowRef<{ sent: number } | { told: unknown } | { lost: true }>()
