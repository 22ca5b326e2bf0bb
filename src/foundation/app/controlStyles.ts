import stylesheetUrl from 'element-plus/dist/index.css?url'

let loading: Promise<void> | undefined

/** Loads the styles of all controls. Only the login form does without them (see loginControls.css). */
export function controlStyles() {
  return (loading ??= new Promise<void>((resolve, reject) => {
    const sheet = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: stylesheetUrl })
    sheet.onload = () => resolve()
    sheet.onerror = () => {
      sheet.remove()
      loading = undefined
      reject(new Error(`${stylesheetUrl} can't be loaded`))
    }
    // At the beginning of the head, so that the client's own styles override these.
    document.head.prepend(sheet)
  }))
}
