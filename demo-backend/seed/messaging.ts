/*
 * Seeds the WhatsApp data first and the Facebook data second.
 */
import { seedFacebook } from './facebook'
import { seedWhatsapp } from './whatsapp'

export function seedMessaging() {
  seedWhatsapp()
  seedFacebook()
}
