/** What other areas use of the letters: variables that the record of a recipient fills. */
export { fillFor, wholeTokens, type Known } from './tokens'
export { inSentence } from './variables'
