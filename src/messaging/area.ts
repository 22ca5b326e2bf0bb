/*
 * Describes the messaging area: two screens and a background component, each imported only when
 * needed, and one clean-up for both ends of a session.
 */
import type { Area } from '@/foundation/app/area'
import { cleanups } from './cleanups'

/**
 * Reads the set when called, so clean-ups added later run too.
 */
const endSession = () => cleanups.forEach((cleanUp) => cleanUp())

export const messaging: Area = {
  screens: [
    { route: 'whatsapp', title: 'WhatsApp', load: () => import('./whatsapp/screen/WhatsappScreen.vue') },
    { route: 'fbmessage', title: 'Facebook', load: () => import('./facebook/FacebookInbox.vue') },
  ],
  frame: { background: () => import('./whatsapp/AutoLogin.vue') },
  userChanged: endSession,
  loggedOut: endSession,
}
