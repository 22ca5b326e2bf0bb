import { basicinfo } from '../app/config'
import { openWebsite } from './openWebsite'

/** Opens a chat with a number, however it is written, in the user's browser. */
export const openWhatsappChat = (number: string) => openWebsite(basicinfo.whatsappChat + number.replace(/\D/g, ''))
