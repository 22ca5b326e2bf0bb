import { expect, test } from 'vitest'
import shipped from '../../../public/static/basicinfo.json'
import { basicinfo, configure } from './config'

test('a settings file that lacks the addresses of newer versions gets the usual ones', () => {
  configure({ baseurl: 'https://service.example', title: 'Ours' })
  const { whatsappChat, whatsappWeb, graphApi, facebookLogin, graphVersion, toolbox } = shipped
  expect(basicinfo).toMatchObject({ whatsappChat, whatsappWeb, graphApi, facebookLogin, graphVersion, toolbox })
})
