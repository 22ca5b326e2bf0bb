import { readFileSync } from 'node:fs'

/** The packed application has the files of `dist/`, not in an archive: patches replace single files. */
export default {
  asar: false,
  files: ['package.json', { from: 'dist', filter: ['**/*', '!package.json', '!.built'] }],
  extraMetadata: JSON.parse(readFileSync('dist/package.json', 'utf8')),
  // No package of the host has to be compiled.
  npmRebuild: false,
  artifactName: '${productName}-${version}.${ext}',
  publish: null,
  // Windows shows notifications of a program only if its entry in the start menu has the same id.
  win: { appId: '沃岚德Velmora', icon: 'public/favicon.ico' },
  mac: { appId: 'velmora', icon: 'public/favicon.svg', target: 'dmg' },
  linux: { target: 'dir' },
}
