import { fileURLToPath } from 'node:url'
import { mergeConfig } from 'vite'
import client from '../vite.config.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Builds the pages of the benchmark with the client's own settings. */
export default mergeConfig(client, {
  root: here('.'),
  publicDir: here('../public'),
  build: {
    copyPublicDir: false,
    outDir: here('../.cache/bench'),
    rolldownOptions: {
      input: ['bare', 'lists'].map((page) => here(`${page}.html`)),
      // Each page loads only the code that it needs.
      output: { codeSplitting: true },
    },
  },
})
