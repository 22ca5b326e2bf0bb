import { homedir } from 'node:os'
import { join } from 'node:path'
import { startService } from './service'

/** `DEMO_DATA` names another folder, or "memory" for records that end with the service. */
function dataFolder() {
  const chosen = process.env.DEMO_DATA
  if (chosen) return chosen === 'memory' ? undefined : chosen
  const { platform, env } = process
  if (platform === 'win32') return join(env.APPDATA ?? homedir(), 'Velmora', 'demo')
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support', 'Velmora', 'demo')
  return join(env.XDG_DATA_HOME ?? join(homedir(), '.local', 'share'), 'velmora', 'demo')
}

const service = await startService({
  port: Number(process.env.PORT) || 0,
  folder: dataFolder(),
  page: process.env.DEMO_PAGE === '1',
  fresh: process.argv.includes('fresh'),
})
if (process.send) process.send({ origin: service.origin })
else console.log(service.origin)

const stop = () => void service.stop().then(() => process.exit())
process.on('SIGINT', stop)
process.on('SIGTERM', stop)
process.on('disconnect', stop)
