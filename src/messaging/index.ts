import { lazyDialog } from '@/foundation/kit'

/**
 * The WhatsApp chat with a customer's contact (`contact`), or the conversation of a day (`day`, from an entry of the
 * timeline); says so if there is none, and emits `closed`.
 */
export const WhatsappDialog = lazyDialog(() => import('./whatsapp/chat/WhatsappDialog.vue'))
