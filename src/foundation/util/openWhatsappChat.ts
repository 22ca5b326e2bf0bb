import { basicinfo } from '../app/config'
import { openWebsite } from './openWebsite'

/** Opens a chat in the user's browser. The number may contain spaces, brackets and other signs. */
export const openWhatsappChat = (number: string) => openWebsite(basicinfo.whatsappChat + number.replace(/\D/g, ''))
