import { GetRequestQuery } from '../util/objects'

export interface Credentials {
  account: string
  pwd: string
  autologin: boolean
}

const accountKey = 'typedAccount'

/** Keeps the typed account while the page reloads in another language. */
export const keepAccount = (account: string) => sessionStorage.setItem(accountKey, account)

/** Account and password from the page's address. Removes the password there, so that the browser's history has none. */
export function takeCredentials() {
  const { account = sessionStorage.getItem(accountKey) ?? '', password = '' } = GetRequestQuery()
  sessionStorage.removeItem(accountKey)
  if (password) {
    const address = new URL(location.href)
    address.searchParams.delete('password')
    history.replaceState(history.state, '', address)
  }
  return { account, pwd: password }
}
