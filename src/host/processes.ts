import { exec } from 'node:child_process'
import { homedir } from 'node:os'
import { relative } from 'node:path'
import { findChromiumPath } from './browserRuntime'
import { log as mainLog } from './log'

const log = mainLog.scope('chromium-manage')

export interface Process {
  id: number
  command: string
}

interface Output {
  err: Error | null
  stdout: string
  stderr: string
}

/** Never rejects: `err` has the failure. */
export function runCommand(command: string) {
  return new Promise<Output>((resolve) => {
    exec(command, { windowsHide: true, maxBuffer: 64 * 1024 * 1024 }, (err, stdout, stderr) => {
      resolve({ err, stdout, stderr })
    })
  })
}

const lines = (text: string) =>
  text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean)

/** Reads lines such as "chrome.exe --type=gpu 1234", with the process id at the end. */
export function parseWindowsList(text: string): Process[] {
  return lines(text).flatMap((line) => {
    const [, command, id] = /^(.*?)\s+(\d+)$/.exec(line) ?? []
    return command && id ? [{ id: Number(id), command }] : []
  })
}

/** Reads lines such as "1234 /usr/bin/chrome --type=gpu", with the process id at the start. */
export function parseUnixList(text: string): Process[] {
  return lines(text).flatMap((line) => {
    const [, id, command] = /^(\d+)\s+(.*)$/.exec(line) ?? []
    return command && id ? [{ id: Number(id), command }] : []
  })
}

/** The given processes and all their descendants. Each line of `text` has a process id and the id of its parent. */
export function withDescendants(ids: number[], text: string) {
  const pairs = lines(text).map((line) => line.split(/\s+/).map(Number))
  const all = new Set(ids)
  for (const parent of all) {
    for (const [id, parentId] of pairs) if (parentId === parent && id) all.add(id)
  }
  return [...all]
}

const wmic = `wmic process where "name='chrome.exe'" get ProcessId,CommandLine`
const powershell =
  'powershell -NoProfile -Command "Get-CimInstance Win32_Process -Filter \\"name=\'chrome.exe\'\\"' +
  " | ForEach-Object { $_.CommandLine + ' ' + $_.ProcessId }\""

async function listWindows() {
  const output = await runCommand(wmic)
  if (!output.err) return parseWindowsList(output.stdout)
  log.info('wmic is not available, asking PowerShell')
  return parseWindowsList((await runCommand(powershell)).stdout)
}

async function end(command: string, id: number) {
  log.info('killing process id ', id)
  const { err } = await runCommand(command)
  if (err) log.error(id, err.message)
}

/** Ends the processes of the WhatsApp client's own browser; every other browser is left alone. */
export async function checkWhatsAppProcess() {
  const executable = findChromiumPath()?.exePath
  log.info('checking process, exePath:', executable)
  if (!executable) return
  if (process.platform === 'win32') {
    // Windows' lists garble Chinese letters, so the name of the home folder is left out.
    const place = relative(homedir(), executable)
    const ours = (await listWindows()).filter(({ command }) => command.includes(place))
    for (const { id } of ours) await end(`taskkill /PID ${id} /F /T`, id)
    return
  }
  const ours = parseUnixList((await runCommand('ps -axww -o pid,command')).stdout)
    .filter(({ command }) => command.includes(executable))
    .map(({ id }) => id)
  if (!ours.length) return
  const ids = withDescendants(ours, (await runCommand('ps -ax -o pid,ppid')).stdout)
  log.info('pid list to kill:', ids)
  for (const id of ids) await end(`kill -9 ${id}`, id)
}
