/*
 * Builds the client and serves it to browsers, through the relay if a service is configured,
 * otherwise with the demo service.
 */
import { build } from './build.mjs'
import { prepare } from './prepare.mjs'
import { ownService, servePage } from './relay.mjs'
import { startDemoService } from './service.mjs'

await prepare()
await build()
const service = await ownService()
const { origin, ended, stop } = await (service ? servePage(service) : startDemoService())
console.log(service ? `Velmora, with ${service}: ${origin}` : `Velmora: ${origin}  (admin@demo.example, demo1234)`)
console.log(`In English: ${origin}/#/en/`)
if (!service) console.log(`The people outside: ${origin}/outside`)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop)
// Only the demo service has `ended`; with the relay, Vite's open server keeps the process running.
await ended
