import type { Session } from '#electron'
import { isOwnPage, isOwnTopPage } from './ownPages'

type Headers = Record<string, string[]>

/**
 * The host adds these headers to all answers, because the service doesn't permit the page's origin. Requests have no
 * cookies.
 */
const permission: Headers = {
  'access-control-allow-origin': ['*'],
  'access-control-allow-headers': ['authorization, *'],
  'access-control-allow-methods': ['GET, HEAD, POST, PUT, PATCH, DELETE'],
  'access-control-expose-headers': ['content-disposition, *'],
  'access-control-max-age': ['7200'],
}

function withPermission(headers: Headers = {}): Headers {
  const own = Object.entries(headers).filter(([name]) => !name.toLowerCase().startsWith('access-control-'))
  return { ...Object.fromEntries(own), ...permission }
}

export function permitOwnRequests(session: Session) {
  session.webRequest.onHeadersReceived({ urls: ['http://*/*', 'https://*/*'] }, (details, answer) => {
    if (!isOwnTopPage(details.frame)) return answer({})
    answer({
      responseHeaders: withPermission(details.responseHeaders),
      ...(details.method === 'OPTIONS' && { statusLine: 'HTTP/1.1 204 No Content' }),
    })
  })
  session.setPermissionRequestHandler((_contents, _permission, answer, { isMainFrame, requestingUrl }) => {
    answer(isMainFrame && isOwnPage(requestingUrl))
  })
  // Chromium checks some permissions without requesting them, such as notifications of a frame with foreign content.
  session.setPermissionCheckHandler((_contents, _permission, requestingOrigin) => isOwnPage(requestingOrigin))
}
