import { shallowRef } from 'vue'

/**
 * The last event after which data on the screens may be outdated. `sent`: a request has stored something; the time at which it was
 * sent. `noticeAbout`: the user got a message; the id of its record. `lost`: pushed messages were missed, or a request without
 * an answer may have stored something.
 */
export const lastInvalidation = shallowRef<{ sent: number } | { noticeAbout: unknown } | { lost: true }>()
