/** Variables in letters that are filled from the recipient's record: mails and chats use them, too. */
export { fillFor, wholeTokens, type Known } from './tokens'
export { inSentence } from './variables'
