/*
 * Prints how long client screens take from the start of navigation until an element is drawn.
 * After one login, each pair of route and selector is loaded twelve times in the same browser
 * context. The customer list comes with three selectors, which time different elements of one
 * screen.
 */
import { chromium } from '@playwright/test'
import { startService } from '../demo-backend/service'
const s = await startService({ page: process.argv[2] || true })
const b = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })
const c = await b.newContext({ viewport: { width: 1600, height: 900 } })
const p = await c.newPage()
await p.goto(s.origin + '/favicon.svg')
await p.evaluate(`(async () => {
  const { Data } = await (await fetch('/api/auth/login', { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ account: 'manager@demo.example', pwd: 'demo1234' }) })).json()
  localStorage.setItem('token', Data.token); localStorage.setItem('user_info', JSON.stringify(Data.user))
})()`)
for (const [hash, sel] of [
  ['/#/login', 'form .el-button'],
  ['/#/mnav/productlist', '.unbuilt h1'],
  ['/#/mnav/customerlist', '.keyword'],
  ['/#/mnav/customerlist', '.el-table'],
  ['/#/mnav/customerlist', '.el-table__row'],
]) {
  const ts: number[] = []
  for (let i = 0; i < 12; i++) {
    await p.goto('about:blank')
    await p.goto(s.origin + hash, { waitUntil: 'commit' })
    // The timeout set in a frame callback runs after that frame, so drawing is included. The
    // page's clock starts at its navigation.
    ts.push(
      await p.evaluate(
        `new Promise((res) => { const w = ${JSON.stringify(sel)}; const look = () => document.querySelector(w) ? requestAnimationFrame(() => setTimeout(() => res(performance.now()))) : requestAnimationFrame(look); look() })`,
      ),
    )
  }
  // Index 5 of the 12 sorted times is the lower of the two middle ones.
  console.log(hash, sel, ts.sort((a, b) => a - b)[5].toFixed(0))
}
await b.close()
await s.stop()
