import { shallowRef } from 'vue'

/**
 * What may make wrong what the user sees elsewhere: a request that has stored something, with the time at which it was sent; a
 * message to him; a request that got lost and may have stored something, after which he is asked to look.
 */
export const news = shallowRef<{ sent: number } | { told: true } | { lost: true }>()
