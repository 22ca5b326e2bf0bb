import { join, relative } from 'node:path'
import { prepare } from './prepare.mjs'
import { ownService, relay } from './relay.mjs'
import { free, tryDemoService, wantedPort } from './service.mjs'
import { root, stopWith } from './steps.mjs'

await prepare()
const { createServer } = await import('vite')
let port = (await wantedPort()) || 5173
while (!(await free(port))) port++
const service = await ownService()
let demo = service ? null : await tryDemoService(0, process.argv.slice(2))
if (!service && !demo) stopWith('The demo service could not start.')
const origin = demo?.origin
const toDemo = {
  '^/(api|[aA]ssets|board|email|files|help|help-search|connect|outside|token)/|^/outside$|^/static/basicinfo': {
    target: origin,
    changeOrigin: false,
    ws: true,
  },
}
/** Whether a command has made the file. Windows lets no command replace a folder that is watched. */
const isGenerated = (path) => /^(dist|installer|\.cache)\b/.test(relative(root, path))
const vite = await createServer({
  root,
  configFile: join(root, 'vite.config.ts'),
  // Several development servers may run at the same time.
  cacheDir: join(root, '.cache', 'vite-' + port),
  logLevel: 'warn',
  plugins: service ? [relay(service)] : [],
  server: { host: '127.0.0.1', port, watch: { ignored: isGenerated }, ...(demo && { proxy: toDemo }) },
})
await vite.listen()
const page = `http://127.0.0.1:${vite.httpServer.address().port}`
console.log(`Velmora, from its sources: ${page}  (${service || 'admin@demo.example, demo1234'})`)
if (demo) console.log(`The people outside: ${page}/outside`)

async function endDemo() {
  demo?.stop()
  await demo?.ended
}

/** Restarts the demo service after a change of its code. If it can't start, the next change tries again. */
async function restartDemo() {
  await endDemo()
  demo = await tryDemoService(new URL(origin).port)
  if (demo) console.log('The demo service has started again with your changes.')
}

let restarting = Promise.resolve()
let settled
vite.watcher.on('all', (_event, path) => {
  // A restart would delete the records and logins that are kept in memory.
  if (service || process.env.DEMO_DATA === 'memory') return
  if (!path.startsWith(join(root, 'demo-backend')) || path.endsWith('.test.ts')) return
  clearTimeout(settled)
  settled = setTimeout(() => (restarting = restarting.then(restartDemo)), 200)
})

async function stop() {
  await vite.close()
  await endDemo()
  process.exit()
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop)
