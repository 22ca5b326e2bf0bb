/*
 * Measures which parts of the client take the longest when it goes from the login page to the
 * customer list, using Vue's performance measures in a real browser. It starts the demo service,
 * logs in once, warms up the pages, and then prints the summed times.
 */
import { chromium } from '@playwright/test'
import { startService } from '../demo-backend/service'
const s = await startService({ page: '/tmp/dv' })
const b = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox', '--disable-frame-rate-limit', '--disable-gpu-vsync'] })
const c = await b.newContext({ viewport: { width: 1600, height: 900 } })
const p = await c.newPage()
await p.goto(s.origin + '/favicon.svg')
await p.evaluate(`(async () => {
  const { Data } = await (await fetch('/api/auth/login', { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ account: 'manager@demo.example', pwd: 'demo1234' }) })).json()
  localStorage.setItem('token', Data.token); localStorage.setItem('user_info', JSON.stringify(Data.user))
})()`)
// Between two addresses that differ only after the "#", the browser wouldn't load the page anew,
// so it goes by way of `about:blank`. The third round stays at the login, where the measurement
// begins.
for (let i = 0; i < 3; i++) { await p.goto('about:blank'); await p.goto(s.origin + '/#/login'); await p.waitForTimeout(1900); if (i < 2) { await p.evaluate(`location.hash='#/mnav/customerlist'`); await p.waitForTimeout(700) } }
console.log(await p.evaluate(`new Promise(res => { document.querySelector('#app').__vue_app__.config.performance = true
 const got = []; new PerformanceObserver(l => got.push(...l.getEntries())).observe({ entryTypes: ['measure'] })
 location.hash='#/mnav/customerlist'; setTimeout(() => {
  const sum = {}; for (const e of got) { const k = e.name; (sum[k] ??= [0, 0]); sum[k][0] += e.duration; sum[k][1]++ }
  res(Object.entries(sum).sort((a, b) => b[1][0] - a[1][0]).slice(0, 60).map(([k, v]) => v[0].toFixed(1) + ' x' + v[1] + ' ' + k).join('\\n')) }, 1200) })`))
await b.close(); await s.stop()
