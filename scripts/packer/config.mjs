import { readFileSync } from 'node:fs'

/** The application folder looks as `dist/` does, and its files lie open: patches replace them. */
export default {
  asar: false,
  files: ['package.json', { from: 'dist', filter: ['**/*', '!package.json', '!.built'] }],
  extraMetadata: JSON.parse(readFileSync('dist/package.json', 'utf8')),
  // The host's packages need no compiler.
  npmRebuild: false,
  artifactName: '${productName}-${version}.${ext}',
  publish: null,
  // Windows shows notices only of a program that its start menu has under the same name.
  win: { appId: '沃岚德Velmora', icon: 'public/favicon.ico' },
  mac: { appId: 'velmora', icon: 'public/favicon.svg', target: 'dmg' },
  linux: { target: 'dir' },
}
