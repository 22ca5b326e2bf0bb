import { shallowRef } from 'vue'

/**
 * What may make wrong what the user sees elsewhere: a request that may have stored something, with the time at which it was
 * sent, or a message to him.
 */
export const news = shallowRef<{ sent: number } | { told: true }>()
