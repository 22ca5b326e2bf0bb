import { join } from 'node:path'
import { prepare } from './prepare.mjs'
import { free, tryDemoService, wantedPort } from './service.mjs'
import { root, stopWith } from './steps.mjs'

await prepare()
const { createServer } = await import('vite')
let port = (await wantedPort()) || 5173
while (!(await free(port))) port++
let demo = (await tryDemoService(0, process.argv.slice(2))) ?? stopWith('The demo service could not start.')
const { origin } = demo
const toDemo = { target: origin, changeOrigin: false }
const vite = await createServer({
  root,
  configFile: join(root, 'vite.config.ts'),
  // Several development servers may run at the same time.
  cacheDir: join(root, '.cache', 'vite-' + port),
  logLevel: 'warn',
  server: {
    host: '127.0.0.1',
    port,
    proxy: {
      '^/(api|[aA]ssets|board|email|files|help|help-search|connect|outside|token)/|^/outside$|^/static/basicinfo': {
        ...toDemo,
        ws: true,
      },
    },
  },
})
await vite.listen()
console.log(
  `Velmora, from its sources: http://127.0.0.1:${vite.httpServer.address().port}  (admin@demo.example, demo1234)`,
)
console.log(`The people outside: http://127.0.0.1:${vite.httpServer.address().port}/outside`)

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
  if (process.env.DEMO_DATA === 'memory') return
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
