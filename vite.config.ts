import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { ElementPlusResolver } from 'unplugin-vue-components/resolvers'
import { defineConfig } from 'vitest/config'
import { texts } from './build/texts.ts'

const root = fileURLToPath(new URL('.', import.meta.url))

export default defineConfig({
  base: './',
  plugins: [
    vue(),
    texts(root),
    components({ dirs: [], dts: false, resolvers: [ElementPlusResolver({ importStyle: false })] }),
  ],
  resolve: { alias: { '@build': root + 'build', '@demo': root + 'demo-backend', '@': root + 'src' } },
  // Not found by scanning the sources, since templates use these components by name alone.
  optimizeDeps: { include: ['element-plus/es', 'element-plus/es/locale/lang/en', 'element-plus/es/locale/lang/zh-cn'] },
  build: {
    outDir: 'dist',
    emptyOutDir: false,
    target: 'es2022',
    modulePreload: { polyfill: false },
    license: { fileName: 'licenses.md' },
    rolldownOptions: {
      output: {
        codeSplitting: {
          // What most screens need comes in one piece: dozens of small ones would hold up the first screen.
          groups: [
            { name: 'start', tags: ['$initial'], priority: 1 },
            { name: 'shared', minShareCount: 40 },
          ],
        },
      },
    },
    chunkSizeWarningLimit: 1500,
  },
  test: {
    projects: [
      { extends: true, test: { name: 'service', include: ['{demo-backend,build}/**/*.test.ts'] } },
      // A window of its own for each file, in a process for many: loading the controls takes longer than most tests.
      { extends: true, test: { name: 'screens', include: ['src/!(host)/**/*.test.ts'], pool: 'vmForks' } },
    ],
    globalSetup: 'build/demo.ts',
    setupFiles: ['build/test-setup.ts'],
    // In one file, the controls load in a fraction of the time.
    alias: [{ find: /^element-plus(\/es)?$/, replacement: 'element-plus/dist/index.full.mjs' }],
    // A busy machine is slow, not wrong.
    testTimeout: 600_000,
    hookTimeout: 600_000,
  },
})
