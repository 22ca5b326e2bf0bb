/*
 * Runs the type checker, a build script and three test files at once, and prints only what the
 * failed ones wrote; one failure makes the exit code 1.
 */
import { prepare } from './prepare.mjs'
import { runPackage } from './steps.mjs'

await prepare()
const steps = [
  'tsc -p tsconfig.demo.json',
  'tsx build/check-texts.ts',
  'vitest run --silent --reporter=dot demo-backend/agreed.test.ts src/foundation/app/screens.test.ts src/foundation/util/states.test.ts',
]
const faults = (await Promise.all(steps.map((step) => runPackage(step)))).filter(({ ok }) => !ok)
console.log(faults.map(({ output }) => output.trim()).join('\n\n') || 'Nothing is missing.')
process.exitCode = faults.length ? 1 : 0
