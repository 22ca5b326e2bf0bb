/*
 * Drives a client at a local address through two settings screens and stores screenshots under
 * /tmp/office. Each scene opens its own page inside `step`, which logs a failure and lets the next
 * scene run.
 */
import { open, shoot, done } from '/work/team/bin/open.mjs'
const origin = 'http://127.0.0.1:5323'
const step = async (name, run) => {
  try {
    await run()
  } catch (e) {
    console.log(name, e.message.split('\n').slice(0, 3).join(' '))
  }
}
/**
 * Presses again without a release in between, as a held key repeats: 10 rounds keep it down for
 * about 350 ms.
 */
const hold = async (p, n = 6) => {
  for (let i = 0; i < n; i++) {
    await p.keyboard.down('Enter')
    await p.waitForTimeout(35)
  }
  await p.keyboard.up('Enter')
}
await step('types', async () => {
  const a = await open({ origin, as: 'admin', screen: 'setting', language: 'en' })
  a.setDefaultTimeout(6000)
  await a.waitForTimeout(2000)
  await a.getByText('Message Settings').click()
  await a.waitForTimeout(2500)
  // Scrolling is optional: if no row appears in time, the screenshot is still taken.
  await a
    .locator('.el-dialog tbody tr')
    .last()
    .scrollIntoViewIfNeeded()
    .catch(() => {})
  await a.waitForTimeout(300)
  await shoot(a, '/tmp/office/types.png')
  await a.context().close()
})
await step('people', async () => {
  const a = await open({ origin, as: 'admin', screen: 'setting' })
  a.setDefaultTimeout(6000)
  await a.waitForTimeout(2000)
  await shoot(a, '/tmp/office/tree.png')
  await a.getByText(/人员/).first().click()
  await a.waitForTimeout(3000)
  await a.getByRole('button', { name: '添加子部门' }).first().click()
  await a.waitForTimeout(300)
  await a.keyboard.type('新部门')
  await hold(a, 10)
  await a.waitForTimeout(2500)
  await shoot(a, '/tmp/office/people.png')
})
await done()
