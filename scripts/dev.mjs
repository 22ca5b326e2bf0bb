import { join } from 'node:path'
import { prepare } from './prepare.mjs'
import { startDemoService } from './service.mjs'
import { root } from './steps.mjs'

await prepare()
const { createServer } = await import('vite')
const demo = await startDemoService()
const toDemo = { target: demo.origin, changeOrigin: false }
const vite = await createServer({
  root,
  configFile: join(root, 'vite.config.ts'),
  // Several of these may run side by side.
  cacheDir: join(root, '.cache', 'vite-' + new URL(demo.origin).port),
  logLevel: 'warn',
  server: {
    host: '127.0.0.1',
    proxy: { '^/(api|assets|email|files|help|help-search|connect)/|^/static/basicinfo': { ...toDemo, ws: true } },
  },
})
await vite.listen()
console.log(`Velmora, from its sources: http://127.0.0.1:${vite.httpServer.address().port}`)

const stop = () => void vite.close().then(demo.stop)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop)
await demo.ended
process.exit()
