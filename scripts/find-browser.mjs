import { accessSync, constants, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const names = {
  win32: ['chrome.exe', 'msedge.exe'],
  darwin: ['chromium', 'google-chrome'],
  linux: [
    'chromium',
    'chromium-browser',
    'google-chrome',
    'google-chrome-stable',
    'microsoft-edge',
    'microsoft-edge-stable',
  ],
}

function usualPlaces() {
  const { PROGRAMFILES, LOCALAPPDATA, HOME = '' } = process.env
  if (process.platform === 'win32') {
    return [PROGRAMFILES, process.env['PROGRAMFILES(X86)'], LOCALAPPDATA]
      .filter(Boolean)
      .flatMap((folder) => [
        join(String(folder), 'Google/Chrome/Application/chrome.exe'),
        join(String(folder), 'Chromium/Application/chrome.exe'),
        join(String(folder), 'Microsoft/Edge/Application/msedge.exe'),
      ])
  }
  if (process.platform === 'darwin') {
    return ['/Applications', join(HOME, 'Applications')].flatMap((folder) =>
      ['Google Chrome', 'Chromium', 'Microsoft Edge'].map((name) => `${folder}/${name}.app/Contents/MacOS/${name}`),
    )
  }
  return ['/opt/google/chrome/chrome', '/snap/bin/chromium']
}

/** @param {string} file */
function isProgram(file) {
  try {
    accessSync(file, constants.X_OK)
    return statSync(file).isFile()
  } catch {
    return false
  }
}

/**
 * The path of an installed Chromium-family browser. VELMORA_BROWSER can name another one.
 * @returns {string | undefined}
 */
export function findBrowser() {
  if (process.env.VELMORA_BROWSER) return process.env.VELMORA_BROWSER
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean)
  const own = names[/** @type {keyof typeof names} */ (process.platform)] ?? names.linux
  return [...folders.flatMap((folder) => own.map((name) => join(folder, name))), ...usualPlaces()].find(isProgram)
}

/** Debian's Chromium without windows, which is enough for the browser tests and needs half the computing time. */
export const headlessBrowser = '/usr/bin/chromium-headless-shell'
