import { once } from 'node:events'
import { mkdirSync, rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { join } from 'node:path'

/** Returns false if the user has the client open already. The open client then calls `called`. */
export async function beFirst(folder: string, called: () => void) {
  const address = process.platform === 'win32' ? `\\\\.\\pipe\\${folder.replaceAll('\\', '/')}` : join(folder, 'First')
  mkdirSync(folder, { recursive: true })
  const listen = async () => {
    const server = createServer((caller) => {
      caller.destroy()
      called()
    })
    server.listen(address)
    await once(server, 'listening')
    server.unref()
  }
  try {
    await listen()
  } catch {
    const caller = connect(address)
    const answered = await once(caller, 'connect').then(
      () => true,
      () => false,
    )
    caller.destroy()
    if (answered) return false
    // The address is left from a client that was killed.
    if (process.platform !== 'win32') rmSync(address, { force: true })
    await listen().catch(() => {})
  }
  return true
}
