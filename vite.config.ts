import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { ElementPlusResolver } from 'unplugin-vue-components/resolvers'
import { defineConfig } from 'vitest/config'
import { texts } from './build/texts.ts'
import { workers } from './build/workers.ts'

const root = fileURLToPath(new URL('.', import.meta.url))

export default defineConfig({
  base: './',
  plugins: [
    vue(),
    texts(root),
    components({ dirs: [], dts: false, resolvers: [ElementPlusResolver({ importStyle: false })] }),
  ],
  resolve: { alias: { '@build': root + 'build', '@demo': root + 'demo-backend', '@': root + 'src' } },
  // Vite doesn't find these imports in the sources: templates use the components by name alone.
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
          // Code that most screens need is in one file: dozens of small files would delay the first screen.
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
      // Each file has its own window, but many share a process: loading Element Plus takes longer than most tests.
      { extends: true, test: { name: 'screens', include: ['src/!(host)/**/*.test.ts'], pool: 'vmForks' } },
    ],
    maxWorkers: workers,
    globalSetup: 'build/demo.ts',
    setupFiles: ['build/test-setup.ts'],
    // Element Plus loads much faster as a single file.
    alias: [{ find: /^element-plus(\/es)?$/, replacement: 'element-plus/dist/index.full.mjs' }],
    // Long enough for a busy machine.
    testTimeout: 600_000,
    hookTimeout: 600_000,
  },
})
