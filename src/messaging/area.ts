import type { Area } from '@/foundation/app/area'
import { endings } from './endings'

const end = () => endings.forEach((ending) => ending())

export const messaging: Area = {
  screens: [
    { route: 'whatsapp', title: 'WhatsApp', load: () => import('./whatsapp/screen/WhatsappScreen.vue') },
    { route: 'fbmessage', title: 'Facebook', load: () => import('./facebook/FacebookInbox.vue') },
  ],
  frame: { background: () => import('./whatsapp/AutoLogin.vue') },
  userChanged: end,
  loggedOut: end,
}
