import { readFileSync } from 'node:fs'
import { build, type Plugin, type Rollup } from 'vite'
import { defineConfig } from 'vitest/config'

const { name, productName, version } = JSON.parse(readFileSync('package.json', 'utf8')) as Record<string, string>

/** The package.json of the built application. `#electron` is Electron, or its replacement on machines without Electron. */
const applicationPackage = {
  name,
  productName,
  version,
  type: 'module',
  main: 'main.js',
  imports: { '#electron': { chromium: './chromium.js', default: './electron.js' } },
}

const applicationFolder: Plugin = {
  name: 'application-folder',
  apply: 'build',
  generateBundle(_options, bundle) {
    this.emitFile({ type: 'asset', fileName: 'package.json', source: JSON.stringify(applicationPackage, null, 2) })
    // Electron only knows imports from 'electron' itself, and only by name: this file passes on the names that the replacement has.
    const replacement = bundle['chromium.js'] as Rollup.OutputChunk
    const source = `export { ${replacement.exports.join(', ')} } from 'electron'\n`
    this.emitFile({ type: 'asset', fileName: 'electron.js', source })
  },
  async writeBundle({ dir }) {
    // Built apart from the rest: a sandboxed preload script has to be a single CommonJS file.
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
    // Behind a company's proxy, the tests would look for the client there.
    env: { NO_PROXY: '127.0.0.1', no_proxy: '127.0.0.1' },
    // Long enough for a busy machine.
    testTimeout: 600_000,
    hookTimeout: 600_000,
    expect: { poll: { timeout: 60_000 } },
  },
})
