import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { describeMachine, findChromiumPath, installProgress } from './browserRuntime'
import { checkWhatsAppProcess, parseUnixList, parseWindowsList, withDescendants } from './processes'
import { useOwnHome } from './testing/folders'

const build = '146.0.7680.31'
const own = useOwnHome()

test.each([
  ['darwin', 'x64', 'Apple M2', 'mac_arm', 'mac-arm64'],
  ['darwin', 'x64', 'Intel(R) Core(TM) i5', 'mac', 'mac-x64'],
  ['darwin', 'arm64', undefined, 'mac_arm', 'mac-arm64'],
  ['win32', 'x64', '', 'win64', 'win64'],
  ['win32', 'ia32', '', 'win32', 'win32'],
  ['linux', 'x64', '', 'linux', 'linux64'],
])('%s on %s with processor %s uses the build for %s', (platform, architecture, processor, commonName, cftPlatform) => {
  expect(describeMachine(platform, architecture, processor)).toMatchObject({ commonName, cftPlatform })
})

test('the browser is found only in the folder of its build, and only with its program', () => {
  const cache = join(own.home, '.cache', 'puppeteer', 'chrome')
  expect(findChromiumPath('win32')).toMatchObject({ found: false, cacheDir: cache })
  mkdirSync(join(cache, 'win64-100.0.0.0'), { recursive: true })
  expect(findChromiumPath('win32')).not.toHaveProperty('exePath')

  // "win64", or "win32" if this machine has an ARM processor.
  const name = describeMachine('win32', process.arch).commonName
  const program = join(cache, `${name}-${build}`, `chrome-${name}`, 'chrome.exe')
  mkdirSync(dirname(program), { recursive: true })
  expect(findChromiumPath('win32')).toMatchObject({ found: false, exePath: program })
  writeFileSync(program, '')
  expect(findChromiumPath('win32')).toMatchObject({ found: true, exePath: program, versionFolder: `${name}-${build}` })
})

test('an installation tells every tenth percent and its end once', () => {
  const told: (number | string)[] = []
  const follow = installProgress(
    (percent) => told.push(percent),
    () => told.push('end'),
  )
  follow(5, 0)
  for (let bytes = 0; bytes <= 400; bytes++) follow(bytes, 400)
  follow(400, 400)
  expect(told).toEqual([0, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100, 'end'])
})

test('process listings give ids and command lines', () => {
  const windows =
    'CommandLine                      ProcessId  \r\r\n"C:\\A b\\chrome.exe" --type=x  4711       \r\r\n\r\r\n'
  expect(parseWindowsList(windows)).toEqual([{ id: 4711, command: '"C:\\A b\\chrome.exe" --type=x' }])
  expect(parseUnixList('  PID COMMAND\n   12 /opt/a b/chrome --x 7\n')).toEqual([
    { id: 12, command: '/opt/a b/chrome --x 7' },
  ])
  expect(withDescendants([5], ' PID PPID\n 9 8\n 8 5\n 7 5\n 3 1\n')).toEqual([5, 8, 7, 9])
  expect(withDescendants([5, 6], '')).toEqual([5, 6])
})

test.skipIf(process.platform !== 'linux')('the runtime’s processes end with their children, others go on', async () => {
  const program = join(own.home, '.cache/puppeteer/chrome', `linux-${build}`, 'chrome-linux64', 'chrome')
  mkdirSync(dirname(program), { recursive: true })
  copyFileSync('/bin/sh', program)
  const ours = spawn(program, ['-c', 'sleep 60 & echo started; wait'])
  const other = spawn('sleep', ['60'])
  await once(ours.stdout, 'data')
  // "close" comes only after the child process has ended, too, because both share the output.
  const closed = once(ours, 'close')
  try {
    await checkWhatsAppProcess()
    expect(await closed).toEqual([null, 'SIGKILL'])
    expect(other.exitCode ?? other.signalCode).toBeNull()
  } finally {
    ours.kill()
    other.kill()
  }
})
