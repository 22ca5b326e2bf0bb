/*
 * Prepares and builds first, then runs the benchmark as a child process and passes on its exit
 * code, or 1 if a signal ended it.
 */
import { spawn } from 'node:child_process'
import { build } from './build.mjs'
import { prepare } from './prepare.mjs'
import { root } from './steps.mjs'

await prepare()
await build()
const bench = spawn(process.execPath, ['--import', 'tsx', 'bench/run.ts', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
})
process.on('exit', () => bench.kill())
bench.on('close', (code) => (process.exitCode = code ?? 1))
