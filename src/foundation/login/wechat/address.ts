/** The parameters after the first "?" of an address, also if it comes after "#". Values aren't decoded. */
export function addressParameters(address: string): Record<string, string | undefined> {
  const query = address.split('?')[1]?.split('#')[0] ?? ''
  const pairs = query.split('&').filter((pair) => pair.includes('='))
  return Object.fromEntries(pairs.map((pair) => pair.split('=')))
}

/** WeChat's page that asks for the visitor's consent and then opens the service's callback. */
export function authorizationAddress(wechat: string, corpId: string, baseurl: string) {
  const callback = encodeURIComponent(baseurl + '/api/wechatEnterpriseCallback/loginCallBack')
  const state = encodeURIComponent(JSON.stringify({ source: 'desktop' }))
  return (
    `${wechat}/connect/oauth2/authorize?appid=${corpId}&redirect_uri=${callback}` +
    `&response_type=code&scope=snsapi_privateinfo&state=${state}#wechat_redirect`
  )
}

const phones = /Mobi|Android|iPhone|iPad|iPod|BlackBerry|Windows Phone/i

/** The next page for a visitor from WeChat: on phones the mobile application, else this client's WeChat login. */
export function gatewayTarget(baseurl: string, search: string, userAgent: string) {
  const parameters = search.replace(/^\?/, '')
  return phones.test(userAgent)
    ? `${baseurl}/crmwx?agent=wechatEnterprise&${parameters}`
    : `${baseurl}/#/wechatEnterpriseLogin?${parameters}`
}
