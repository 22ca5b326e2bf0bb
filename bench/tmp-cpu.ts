/*
 * Prints which functions use the CPU while one client route loads. It logs in to the demo service,
 * loads the route from the first argument four times to warm up, and profiles the fifth load. The
 * samples are then summed by function, as self time and as total time including callees.
 */
import { chromium } from '@playwright/test'
import { startService } from '../demo-backend/service'
const s = await startService({ page: '/tmp/um' })
const b = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })
const c = await b.newContext({ viewport: { width: 1600, height: 900 } })
const p = await c.newPage()
// The relative fetch and localStorage below need a page of this origin.
await p.goto(s.origin + '/favicon.svg')
await p.evaluate(`(async () => {
  const { Data } = await (await fetch('/api/auth/login', { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ account: 'manager@demo.example', pwd: 'demo1234' }) })).json()
  localStorage.setItem('token', Data.token); localStorage.setItem('user_info', JSON.stringify(Data.user))
})()`)
const hash = process.argv[2]
const cdp = await c.newCDPSession(p)
for (let i = 0; i < 4; i++) {
  // Leaving the page forces a full load: a changed hash alone wouldn't reload it.
  await p.goto('about:blank')
  await p.goto(s.origin + '/#' + hash)
  await p.waitForTimeout(900)
}
await p.goto('about:blank')
await cdp.send('Profiler.enable')
// In microseconds, so 0.1 ms between samples. It must be set before the profiler starts.
await cdp.send('Profiler.setSamplingInterval', { interval: 100 })
await cdp.send('Profiler.start')
await p.goto(s.origin + '/#' + hash)
await p.waitForTimeout(900)
const { profile } = (await cdp.send('Profiler.stop')) as any
const nodes = new Map<number, any>(profile.nodes.map((n: any) => [n.id, n])),
  parent = new Map<number, number>()
// Nodes name only their children; the walk up the stack below needs the parents.
for (const n of profile.nodes) for (const ch of n.children ?? []) parent.set(ch, n.id)
const self = new Map<string, number>(),
  total = new Map<string, number>()
const name = (n: any) =>
  `${n.callFrame.functionName || '(anon)'} ${n.callFrame.url.split('/').pop()}:${n.callFrame.lineNumber}`
profile.samples.forEach((id: number, i: number) => {
  const t = profile.timeDeltas[i] / 1000
  self.set(name(nodes.get(id)), (self.get(name(nodes.get(id))) ?? 0) + t)
  // Counts a recursive function once per sample: the stack a, b, a adds `t` once to a and once to
  // b.
  const seen = new Set<string>()
  for (let at: number | undefined = id; at; at = parent.get(at)) {
    const k = name(nodes.get(at))
    if (!seen.has(k)) {
      seen.add(k)
      total.set(k, (total.get(k) ?? 0) + t)
    }
  }
})
const top = (m: Map<string, number>, n: number, f = (_: string) => true) =>
  [...m]
    .filter(([k]) => f(k))
    .sort((a, b) => b[1] - a[1])
    .slice(0, n)
    .map(([k, v]) => v.toFixed(1) + ' ' + k)
    .join('\n')
console.log('SELF\n' + top(self, 25))
console.log('TOTAL\n' + top(total, 60, (k) => /setup|render|mount|update|layout/i.test(k)))
await b.close()
await s.stop()
