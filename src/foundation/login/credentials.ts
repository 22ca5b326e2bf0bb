import { GetRequestQuery } from '../util/objects'

export interface Credentials {
  account: string
  pwd: string
  autologin: boolean
}

const typedAccount = 'typedAccount'

/** A change of language loads the page anew: the account that is typed goes along. */
export const keepAccount = (account: string) => sessionStorage.setItem(typedAccount, account)

/** Account and password from the page's address; the password leaves the address, and with it the history, at once. */
export function takeCredentials() {
  const { account = sessionStorage.getItem(typedAccount) ?? '', password = '' } = GetRequestQuery()
  sessionStorage.removeItem(typedAccount)
  if (password) {
    const rest = location.search
      .slice(1)
      .split('&')
      .filter((pair) => !pair.startsWith('password='))
    history.replaceState(
      history.state,
      '',
      location.pathname + (rest.length ? '?' + rest.join('&') : '') + location.hash,
    )
  }
  return { account, pwd: password }
}
