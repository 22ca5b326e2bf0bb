import all from 'element-plus/dist/index.css?url'

let loading: Promise<void> | undefined

/** The styles of all controls, for whatever comes after the login form. */
export function controlStyles() {
  return (loading ??= new Promise<void>((resolve, reject) => {
    const sheet = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: all })
    sheet.onload = () => resolve()
    sheet.onerror = () => {
      sheet.remove()
      loading = undefined
      reject(new Error(`${all} can't be loaded`))
    }
    // First, so that the client's own styles keep the last word.
    document.head.prepend(sheet)
  }))
}
