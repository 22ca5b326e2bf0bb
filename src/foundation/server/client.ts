import axios, { type AxiosInstance } from 'axios'
import { storedToken } from '../session/session'

/** A client of one of the services, for the user who is logged in when a request leaves. */
export function makeClient(origin: () => string, headers: Record<string, string> = {}): AxiosInstance {
  // Without cookies to look at, a request leaves at once, not after whatever the page has to draw first.
  const client = axios.create({ xsrfCookieName: '', headers })
  client.interceptors.request.use(
    (request) => {
      const token = storedToken()
      request.baseURL = origin()
      if (token) request.headers.set('token', token)
      return request
    },
    null,
    { synchronous: true },
  )
  return client
}
