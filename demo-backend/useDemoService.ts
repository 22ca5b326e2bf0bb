import { afterAll, beforeAll, vi } from 'vitest'
import { issueToken } from './login'
import { startService } from './service'

/**
 * The demo service for the tests of a file. `call(userId, action, body)` gives the whole envelope of an answer, `ask` its
 * data, else the text that says why it refuses, or 'done'. Without a body it is a GET, with a form an upload.
 */
export function useDemoService() {
  let service: Awaited<ReturnType<typeof startService>>
  beforeAll(async () => {
    vi.spyOn(console, 'log').mockImplementation(() => {})
    service = await startService()
  })
  afterAll(() => service.stop())

  /** The bare response: for files. */
  function send(userId: number, action: string, body?: object) {
    const form = body instanceof FormData
    return fetch(new URL(action, service.origin + '/api/'), {
      method: body ? 'POST' : 'GET',
      headers: {
        token: issueToken(userId),
        'accept-language': 'zh-CN',
        ...(!form && { 'content-type': 'application/json' }),
      },
      body: form ? body : body && JSON.stringify(body),
    })
  }
  const call = async (...request: Parameters<typeof send>) => (await send(...request)).json()

  async function ask(...request: Parameters<typeof call>) {
    const { Data, state_text } = await call(...request)
    return Data ?? (state_text || 'done')
  }
  return { call, ask, send }
}
