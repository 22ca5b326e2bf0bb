import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join, relative } from 'node:path'
import { build } from './build.mjs'
import { findBrowser, headlessBrowser } from './find-browser.mjs'
import { prepare } from './prepare.mjs'
import { root, run, runPackage, stopWith } from './steps.mjs'

const reports = join(root, '.cache', 'reports')
/** After this time, a step counts as failed. */
const limit = 60 * 60_000

const mayInstall = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')

async function install(...packages) {
  // Without a network, this command would try for minutes.
  const { ok } = await run('apt-get', ['update'], { limit: 90_000 })
  if (!ok) return
  const env = { DEBIAN_FRONTEND: 'noninteractive' }
  await run('apt-get', ['install', '-y', '--no-install-recommends', ...packages], { env })
}

/** Installs a browser for the tests where apt can do so, and stops if there is none. */
async function needBrowser() {
  if (findBrowser()) return
  if (mayInstall) {
    console.log('Installing Chromium …')
    await install('chromium', 'fonts-noto-cjk')
  }
  if (!findBrowser()) stopWith('The tests need a browser of the Chromium family: install Chromium, Chrome or Edge.')
}

/** Without this faster browser, the journeys use the normal one. */
async function wantHeadlessBrowser() {
  if (mayInstall && !existsSync(headlessBrowser)) await install('chromium-headless-shell')
}

const underway = new Map()
let passed = 0
/** Failed tests, with the command that runs each of them alone. */
const failed = []

/** Runs one step of the tests. If it writes a report, its single tests are counted. */
async function step(name, command, { report, args = [], ...options } = {}) {
  const began = Date.now()
  underway.set(name, began)
  const { ok, output } = await runPackage(command, args, { limit, ...options })
  underway.delete(name)
  const results = report && existsSync(report) ? readReport(JSON.parse(readFileSync(report, 'utf8')), command) : []
  const wrong = results.filter((test) => !test.ok)
  passed += results.length - wrong.length
  // A step without single tests counts as one test, and so does a failure outside of the single tests.
  if (ok && !results.length) passed++
  if (!ok && !wrong.length) wrong.push({ title: name, command })
  failed.push(...wrong)
  console.log(`${ok ? '✓' : '✗'} ${name}  ${seconds(began)}`)
  if (!ok) console.log(output.trim() + '\n')
}

const seconds = (began) => `${Math.round((Date.now() - began) / 1000)} s`

/** Reads the tests from a report of Vitest (a list of files) or of Playwright (suites that contain suites). */
function readReport({ testResults, suites = [], specs = [] }, command) {
  if (!testResults) {
    const here = specs
      .filter(({ tests }) => tests.some(({ status }) => status !== 'skipped'))
      .map(({ ok, title, file, line }) => ({ ok, title, command: `${command} journeys/${file}:${line} --trace on` }))
    return [...here, ...suites.flatMap((suite) => readReport(suite, command))]
  }
  return testResults.flatMap(({ name, status, assertionResults }) => {
    const file = relative(root, name)
    const tests = assertionResults
      .filter((test) => ['passed', 'failed'].includes(test.status))
      .map((test) => ({ ok: test.status === 'passed', title: test.fullName, command: `${command} ${file}` }))
    // A file that could not be loaded fails without a failed test.
    return status === 'failed' && tests.every(({ ok }) => ok)
      ? [...tests, { ok: false, title: file, command: `${command} ${file}` }]
      : tests
  })
}

function unitTests(name, command) {
  const report = join(reports, name + '.json')
  return step(name, command, {
    report,
    args: ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`],
  })
}

function journeys() {
  const report = join(reports, 'journeys.json')
  const env = { PLAYWRIGHT_JSON_OUTPUT_NAME: report }
  return step('journeys', 'playwright test', { report, env, args: ['--reporter=list,json'] })
}

await prepare()
await needBrowser()
rmSync(reports, { recursive: true, force: true })
mkdirSync(reports, { recursive: true })
const tellProgress = setInterval(() => {
  const slow = [...underway].filter(([, began]) => Date.now() - began > 29_000)
  if (slow.length) console.log('  … ' + slow.map(([name, began]) => `${name} ${seconds(began)}`).join(', '))
}, 30_000)

const checks = {
  types: 'vue-tsc --noEmit -p tsconfig.json --incremental --tsBuildInfoFile .cache/types.tsbuildinfo',
  'types of the demo service': 'tsc -p tsconfig.demo.json',
  'types of the host': 'tsc --noEmit -p tsconfig.host.json',
  'types of the host on Chromium': 'tsc --noEmit -p tsconfig.chromium.json',
  lint: 'eslint .',
  format: 'prettier --check --cache --cache-location .cache/prettier .',
  'English texts': 'tsx build/check-texts.ts',
}
/** One after another, as they need much memory, and at low priority, because the browser tests have time limits. */
async function runChecks() {
  // vue-tsc needs more memory than Node allows on small machines.
  const env = { NODE_OPTIONS: '--max-old-space-size=4096' }
  for (const [name, command] of Object.entries(checks)) await step(name, command, { patient: true, env })
}

const checked = runChecks()
await Promise.all([build(), wantHeadlessBrowser(), unitTests('tests', 'vitest run')])
await Promise.all([unitTests('host', 'vitest run --config vite.host.config.ts'), journeys()])
await checked
clearInterval(tellProgress)

for (const { title, command } of failed) console.log(`✗ ${title}:  npx ${command}`)
console.log(`${passed} passed, ${failed.length} failed`)
process.exitCode = failed.length ? 1 : 0
