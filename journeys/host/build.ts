import { build } from 'vite'

export const buildFolder = '.cache/host-journey'

/** Builds the host, and its bridge as a script for the small test page. */
export async function setup() {
  await build({ configFile: 'vite.host.config.ts', logLevel: 'warn', build: { outDir: buildFolder } })
  await build({
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    build: {
      outDir: buildFolder,
      emptyOutDir: false,
      lib: { entry: 'src/foundation/app/bridge.ts', formats: ['es'], fileName: () => 'bridge.js' },
    },
  })
}
