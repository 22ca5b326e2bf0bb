import { seedWhatsapp } from './whatsapp'

export function seedMessaging() {
  seedWhatsapp()
}
