import { build } from './build.mjs'
import { prepare } from './prepare.mjs'
import { startDemoService } from './service.mjs'

await prepare()
await build()
const { origin, ended, stop } = await startDemoService()
console.log(`Velmora: ${origin}  (admin@demo.example, demo1234)`)
console.log(`In English: ${origin}/#/en/`)
console.log(`The people outside: ${origin}/outside`)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop)
await ended
