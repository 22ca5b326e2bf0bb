import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { build } from './build.mjs'
import { findBrowser } from './find-browser.mjs'
import { prepare } from './prepare.mjs'
import { root, run, stopWith } from './steps.mjs'

const reports = join(root, '.cache', 'reports')
/** A step that hangs counts as failed. */
const limit = 15 * 60_000
const total = { passed: 0, failed: 0 }

/** The journeys and the host's tests need one; Debian's comes with a package. */
async function needBrowser() {
  if (findBrowser()) return
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium …')
    await run('apt-get', ['update'])
    const env = { DEBIAN_FRONTEND: 'noninteractive' }
    await run('apt-get', ['install', '-y', '--no-install-recommends', 'chromium', 'fonts-noto-cjk'], { env })
  }
  if (!findBrowser()) stopWith('The tests need a browser of the Chromium family: install Chromium, Chrome or Edge.')
}

/** A step that runs no tests counts as one. */
const asOneTest = ({ ok }) => ({ passed: ok ? 1 : 0, failed: ok ? 0 : 1 })

function readReport(name, { ok }) {
  const file = join(reports, name + '.json')
  if (!existsSync(file)) return asOneTest({ ok })
  const { stats, numPassedTests, numFailedTests } = JSON.parse(readFileSync(file, 'utf8'))
  const passed = stats ? stats.expected + stats.flaky : numPassedTests
  const failed = stats ? stats.unexpected : numFailedTests
  // A file that could not even be loaded holds no counted test.
  return { passed, failed: failed || (ok ? 0 : 1) }
}

async function step(name, work, count = asOneTest) {
  const began = Date.now()
  const result = await work()
  const counted = count(result)
  total.passed += counted.passed
  total.failed += counted.failed
  const seconds = ((Date.now() - began) / 1000).toFixed(1)
  console.log(`${result.ok ? '✓' : '✗'} ${name}  ${seconds} s`)
  if (!result.ok) console.log(result.output.trim() + '\n')
}

/** Programs of the packages, started without a shell on every system. */
const node = (file, args, env) => run(process.execPath, [join(root, 'node_modules', file), ...args], { env, limit })

const types = (name, config, program) => step(name, () => node(program, ['--noEmit', '-p', config]))

function unitTests(name, config) {
  const report = `--outputFile.json=${join(reports, name + '.json')}`
  const args = ['run', '--config', config, '--reporter=default', '--reporter=json', report]
  return step(
    name,
    () => node('vitest/vitest.mjs', args),
    (result) => readReport(name, result),
  )
}

function journeys() {
  const env = { PLAYWRIGHT_JSON_OUTPUT_NAME: join(reports, 'journeys.json') }
  const args = ['test', '--reporter=list,json']
  return step(
    'journeys',
    () => node('@playwright/test/cli.js', args, env),
    (result) => readReport('journeys', result),
  )
}

await prepare()
await needBrowser()
rmSync(reports, { recursive: true, force: true })
mkdirSync(reports, { recursive: true })

const typescript = 'typescript/bin/tsc'
const cache = ['--cache', '--cache-location', join(root, '.cache', 'prettier')]
const texts = ['--import', 'tsx', 'build/check-texts.ts']
await Promise.all([
  build(),
  types('types', 'tsconfig.json', 'vue-tsc/bin/vue-tsc.js'),
  types('types of the host', 'tsconfig.host.json', typescript),
  types('types of the host on Chromium', 'tsconfig.chromium.json', typescript),
  step('lint', () => node('eslint/bin/eslint.js', ['.'])),
  step('format', () => node('prettier/bin/prettier.cjs', ['--check', ...cache, '.'])),
  step('English texts', () => run(process.execPath, texts, { limit })),
  unitTests('tests', 'vite.config.ts'),
])
// Browsers keep time limits: they don't share the machine with the compilers.
await Promise.all([unitTests('host', 'vite.host.config.ts'), journeys()])

console.log(`${total.passed} passed, ${total.failed} failed`)
process.exitCode = total.failed ? 1 : 0
