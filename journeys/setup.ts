import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startService } from '../demo-backend/service'
import { build } from '../scripts/build.mjs'

/** Builds the page, and makes the example records once. Each test copies them, which takes a tenth of the time. */
export default async function prepare() {
  await build()
  const folder = mkdtempSync(join(tmpdir(), 'velmora-journeys-'))
  process.env.FIRST_RECORDS = folder
  const service = await startService({ folder })
  await service.stop()
  return () => rmSync(folder, { recursive: true, force: true })
}
