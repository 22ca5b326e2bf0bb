/*
 * Builds the client and opens it in a window, with the configured service or a demo service
 * started here. `openClient` tries Electron first, then an installed browser; if neither opens,
 * the page's address is printed instead. Closing the window, a signal or the end of the demo
 * service all lead to `end`.
 */
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { build } from './build.mjs'
import { electronProgram } from './electron.mjs'
import { findBrowser } from './find-browser.mjs'
import { prepare } from './prepare.mjs'
import { ownService, servePage } from './relay.mjs'
import { startDemoService } from './service.mjs'
import { root } from './steps.mjs'

const application = join(root, 'dist')
let window = null
let ending = false

/** Opens the client's window and waits until it closes. Returns false if the program could not start. */
function show(program, args, service) {
  return new Promise((resolve) => {
    const opened = Date.now()
    window = spawn(program, args, {
      cwd: root,
      env: { ...process.env, VELMORA_BASEURL: service },
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    window.once('error', () => resolve(false))
    // A failure code counts as a failed start only within ten seconds: code 1 after 2 seconds
    // gives false, after 15 seconds true.
    window.once('exit', (code) => resolve(ending || code === 0 || Date.now() - opened > 10_000))
  })
}

async function openClient(service) {
  const { platform, env } = process
  if (platform === 'linux' && !env.DISPLAY && !env.WAYLAND_DISPLAY) return false
  const electron = await electronProgram()
  if (electron && (await show(electron, [application], service))) return true
  // During an intended end, this returns true, so that no page is served afterwards.
  if (ending || !findBrowser()) return ending
  return show(process.execPath, ['--conditions=chromium', join(application, 'main.js')], service)
}

await prepare()
await build()
const { VELMORA_BASEURL, VELMORA_DEV_SERVER: developed } = process.env
const service = developed && !VELMORA_BASEURL ? developed : await ownService()
let page = service ? null : await startDemoService()

function end() {
  // Set before the kill: a killed window has no exit code 0 and could pass for a failed start,
  // which would open the next program.
  ending = true
  window?.kill()
  page?.stop()
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end)
// Without its service, the window closes, too. It asks first if it has unsaved input.
void page?.ended.then(end)

if (!service) {
  console.log(`Demo service: ${page.origin}  (admin@demo.example, demo1234)`)
  console.log(`In English, in any browser: ${page.origin}/#/en/`)
  console.log(`The people outside, who write and answer: ${page.origin}/outside`)
}
if (await openClient(service || page.origin)) end()
else {
  // The demo service already serves the page, so `??=` starts a server only for a configured
  // service.
  if (!developed) page ??= await servePage(service)
  console.log(`No window can be opened here. Use Velmora in any browser: ${developed || page.origin}`)
}
await page?.ended
