import { readFileSync } from 'node:fs'
import { build, type Plugin, type Rollup } from 'vite'
import { defineConfig } from 'vitest/config'

const { name, productName, version } = JSON.parse(readFileSync('package.json', 'utf8')) as Record<string, string>

/** The application folder describes itself, and its own script chooses between Electron and the stand-in. */
const description = {
  name,
  productName,
  version,
  type: 'module',
  main: 'main.js',
  imports: { '#electron': { chromium: './chromium.js', default: './electron.js' } },
}

/** A sandboxed preload script has to be one CommonJS file. */
const applicationFolder: Plugin = {
  name: 'application-folder',
  apply: 'build',
  generateBundle(_options, bundle) {
    this.emitFile({ type: 'asset', fileName: 'package.json', source: JSON.stringify(description, null, 2) })
    // Electron's own module answers to its plain name only, and to imports by name.
    const standIn = bundle['chromium.js'] as Rollup.OutputChunk
    const source = `export { ${standIn.exports.join(', ')} } from 'electron'\n`
    this.emitFile({ type: 'asset', fileName: 'electron.js', source })
  },
  async writeBundle({ dir }) {
    await build({
      configFile: false,
      publicDir: false,
      logLevel: 'warn',
      build: {
        outDir: dir,
        emptyOutDir: false,
        lib: { entry: 'src/host/preload.ts', formats: ['cjs'], fileName: () => 'preload.cjs' },
        rolldownOptions: { external: ['electron'] },
      },
    })
  },
}

export default defineConfig({
  publicDir: false,
  plugins: [applicationFolder],
  build: {
    ssr: true,
    target: 'node20',
    outDir: 'dist',
    emptyOutDir: false,
    rolldownOptions: {
      input: { main: 'src/host/main.ts', chromium: 'src/host/chromium/electron.ts' },
      external: ['#electron'],
      output: { entryFileNames: '[name].js' },
    },
  },
  ssr: { resolve: { conditions: ['chromium', 'node', 'module'] } },
  test: {
    name: 'host',
    globalSetup: 'journeys/host/build.ts',
    environment: 'node',
    include: ['src/host/**/*.test.ts', 'journeys/host/**/*.test.ts'],
    silent: 'passed-only',
    // A busy machine is slow, not wrong.
    testTimeout: 600_000,
    hookTimeout: 600_000,
    expect: { poll: { timeout: 60_000 } },
  },
})
