import all from 'element-plus/dist/index.css?url'
import few from './loginControls.css?inline'

const ofLogin = document.createElement('style')
ofLogin.textContent = few
document.head.prepend(ofLogin)

let loading: Promise<void> | undefined

/** The styles of all controls, for whatever comes after the login form; those of the form alone give way. */
export function controlStyles() {
  return (loading ??= new Promise<void>((resolve, reject) => {
    const sheet = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: all })
    sheet.onload = () => {
      ofLogin.remove()
      resolve()
    }
    sheet.onerror = () => {
      sheet.remove()
      loading = undefined
      reject(new Error(`${all} can't be loaded`))
    }
    // First, so that the client's own styles keep the last word.
    document.head.prepend(sheet)
  }))
}
