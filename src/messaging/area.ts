import type { Area } from '@/foundation/app/area'

export const messaging: Area = {
  screens: [
    { route: 'whatsapp', title: 'WhatsApp' },
    { route: 'fbmessage', title: 'Facebook' },
  ],
}
