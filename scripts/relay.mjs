import { free, usualPort, wantedPort } from './service.mjs'
import { root, settings, stopWith } from './steps.mjs'

/** The address of the company's own service, without a slash at its end. Empty: the client uses the demo service. */
export async function ownService() {
  const address = process.env.VELMORA_BASEURL || (await settings()).baseurl
  if (address && !/^https?:\/\/[^/]/.test(address))
    stopWith(`The address of your service has to begin with https://, or http:// to try it: ${address}`)
  return address.replace(/\/$/, '')
}

/**
 * The client's settings. Settings that the service offers under the same path replace them, as in the client's window.
 */
async function pageSettings(service) {
  const served = await fetch(`${service}/static/basicinfo.json`, { signal: AbortSignal.timeout(3000) })
    .then((reply) => reply.json())
    .catch(() => ({}))
  return { ...(await settings()), ...served, baseurl: service, relay: '/service' }
}

/**
 * Passes the page's requests on to the service, but refuses those of other pages. Without this, the browser would not let
 * the page read the service's answers, because the service has another origin. For Vite's servers.
 */
export function relay(service) {
  const own = new Set()
  const proxy = {
    '/service/': {
      target: service,
      changeOrigin: true,
      ws: true,
      rewrite: (path) => path.slice('/service'.length),
      bypass({ headers }) {
        const { origin, 'sec-fetch-site': site = 'same-origin' } = headers
        if (site !== 'same-origin' || (origin && !own.has(origin))) return false
        // The browser also sends the cookies of other servers on this machine: the service mustn't get them.
        delete headers.cookie
        delete headers.referer
        if (origin) headers.origin = new URL(service).origin
      },
    },
  }
  const configure = ({ middlewares, httpServer }) => {
    httpServer.once('listening', () => {
      for (const host of ['127.0.0.1', 'localhost']) own.add(`http://${host}:${httpServer.address().port}`)
    })
    middlewares.use('/static/basicinfo.json', async (_request, response) => {
      response.setHeader('content-type', 'application/json')
      response.end(JSON.stringify(await pageSettings(service)))
    })
  }
  return {
    name: 'relay',
    config: () => ({ server: { proxy }, preview: { proxy } }),
    configureServer: configure,
    configurePreviewServer: configure,
  }
}

/** Serves the built page to browsers of this machine, with the company's own service. */
export async function servePage(service) {
  const { preview } = await import('vite')
  const port = (await wantedPort()) || ((await free(usualPort)) ? usualPort : 0)
  const server = await preview({
    root,
    configFile: false,
    appType: 'mpa',
    logLevel: 'error',
    build: { outDir: 'dist' },
    plugins: [relay(service)],
    preview: { host: '127.0.0.1', port, cors: false },
  })
  return { origin: `http://127.0.0.1:${server.httpServer.address().port}`, stop: () => server.close() }
}
