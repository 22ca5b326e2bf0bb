/**
 * Keeps handlers under the scheme plus a colon, the form that `URL.protocol` has, for direct
 * lookup.
 */
type SchemeHandler = (request: { url: string }) => Promise<Response>

export const protocol = {
  handlers: new Map<string, SchemeHandler>(),
  registerSchemesAsPrivileged: (_schemes: { scheme: string; privileges: object }[]) => {},
  handle(scheme: string, handler: SchemeHandler) {
    this.handlers.set(`${scheme}:`, handler)
  },
}
