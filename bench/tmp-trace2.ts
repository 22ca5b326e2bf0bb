/*
 * Traces the change from the login route to the customer list within a loaded page, and prints its
 * longer events in order of time. Two rounds make the same change beforehand as a warm-up. The
 * third stops at the login route, where tracing starts.
 */
import { readFileSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { startService } from '../demo-backend/service'
const s = await startService({ page: true })
const b = await chromium.launch({
  executablePath: '/usr/bin/chromium',
  args: ['--no-sandbox', '--disable-frame-rate-limit', '--disable-gpu-vsync'],
})
const c = await b.newContext({ viewport: { width: 1600, height: 900 } })
const p = await c.newPage()
await p.goto(s.origin + '/favicon.svg')
await p.evaluate(`(async () => {
  const { Data } = await (await fetch('/api/auth/login', { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ account: 'manager@demo.example', pwd: 'demo1234' }) })).json()
  localStorage.setItem('token', Data.token); localStorage.setItem('user_info', JSON.stringify(Data.user))
})()`)
for (let i = 0; i < 3; i++) {
  await p.goto('about:blank')
  await p.goto(s.origin + '/#/login')
  await p.waitForTimeout(1900)
  if (i < 2) {
    await p.evaluate(`location.hash='#/mnav/customerlist'`)
    await p.waitForTimeout(700)
  }
}
await b.startTracing(p, { path: '/tmp/trace.json', categories: ['devtools.timeline', 'blink.user_timing'] })
// The mark is set just before the hash changes, in the same script, and serves as time zero below.
await p.evaluate(`performance.mark('GO'), location.hash='#/mnav/customerlist'`)
await p.waitForTimeout(700)
await b.stopTracing()
const ev = JSON.parse(readFileSync('/tmp/trace.json', 'utf8')).traceEvents as any[]
const nav = ev.find((e) => e.name === 'GO').ts
// Times are in microseconds. Events from 3 ms on are kept, and matching requests of any length; a
// missing `dur` gives NaN, which fails the comparison.
for (const e of ev
  .filter(
    (e) => e.ts >= nav && (e.dur / 1000 >= 3 || (e.name === 'ResourceSendRequest' && /api|json/.test(e.args.data.url))),
  )
  .sort((a, b) => a.ts - b.ts)) {
  const d = e.args.data ?? {}
  // Start and duration come first, in milliseconds: 12400 after the mark with a `dur` of 5230
  // prints 12 and 5.2.
  console.log(
    ((e.ts - nav) / 1000).toFixed(0).padStart(5),
    ((e.dur ?? 0) / 1000).toFixed(1).padStart(6),
    e.name,
    (d.url ?? '').split('/').pop()?.slice(0, 40) ?? '',
    d.functionName ?? '',
    e.args.elementCount ?? '',
  )
}
await b.close()
await s.stop()
