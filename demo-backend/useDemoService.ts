import { afterAll, beforeAll, vi } from 'vitest'
import { issueToken } from './login'
import { startService } from './service'

/**
 * Starts the demo service for the tests of a file. `call(userId, action, body)` returns an answer with its envelope.
 * `ask` returns only the answer's data, without data the text of the refusal, or 'done'. A request without a body is a
 * GET. The users in `english` read English, all others Chinese.
 */
export function useDemoService({ english = [] as number[] } = {}) {
  let service: Awaited<ReturnType<typeof startService>>
  beforeAll(async () => {
    vi.spyOn(console, 'log').mockImplementation(() => {})
    service = await startService()
  })
  afterAll(() => service.stop())

  /** Returns the response itself, for downloads. */
  function send(userId: number, action: string, body?: object) {
    const form = body instanceof FormData
    return fetch(new URL(action, service.origin + '/api/'), {
      method: body ? 'POST' : 'GET',
      headers: {
        token: issueToken(userId),
        'accept-language': english.includes(userId) ? 'en' : 'zh-CN',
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
