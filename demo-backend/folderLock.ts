import { createHash } from 'node:crypto'
import { rmSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const held = new Map<string, Server>()

/** The lock is a local socket: unlike a lock file, it disappears even when its process crashes. */
function address(folder: string) {
  const name = 'velmora-demo-' + createHash('sha256').update(folder).digest('hex').slice(0, 16)
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name)
}

const listen = (folder: string) =>
  new Promise<boolean>((resolve) => {
    const server = createServer((socket) => socket.end()).unref()
    server.once('error', () => resolve(false))
    server.listen(address(folder), () => {
      held.set(folder, server)
      resolve(true)
    })
  })

const answers = (folder: string) =>
  new Promise<boolean>((resolve) => {
    const socket = connect(address(folder), () => resolve(true))
    socket.once('error', () => resolve(false)).once('connect', () => socket.end())
  })

/** Locks the folder for this process; false if another process has locked it. */
export async function lockFolder(folder: string) {
  if (await listen(folder)) return true
  if (await answers(folder)) return false
  // Left by a service that was killed. On Windows, the lock belongs to an administrator's service.
  if (process.platform !== 'win32') rmSync(address(folder), { force: true })
  return listen(folder)
}

export function unlockFolder(folder: string) {
  held.get(folder)?.close()
  held.delete(folder)
}
