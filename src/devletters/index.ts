/** What other areas use of the letters: variables that the record of a recipient fills. */
export { fillFor, type Known } from './tokens'
