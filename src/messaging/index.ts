import { promised } from '@/foundation/kit'

/** What other areas use of WhatsApp and Facebook. */

/** The chat with one person; `message` is brought into view. */
export const WhatsappChat = promised<{
  /** A friend, a customer's contact or a lead, by the number that the user's accounts know. */
  contact: { kind: 'friend' | 'customer' | 'lead'; name: string; whatsapp: string; companyid?: number }
  message?: { id: number; messageid: string }
}>()
