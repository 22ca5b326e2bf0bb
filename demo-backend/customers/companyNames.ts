import { normalized } from '../lists'
import { withJoinedLetters } from './companyMatch'
import { companies, type StoredCompany } from './records'

/** Legal forms as they stand at the end of a plain name, untranslated. */
const legalForm = new RegExp(
  ' (?:co|corp|inc|ltd|llc|llp|plc|pty|pte|pvt|sdn|bhd|gmbh|mbh|ug|ag|kg|kgaa|ohg|ek|sa|sa de cv|sapi de cv|s de rl|' +
    's de rl de cv|sarl|sas|sl|srl|spa|bv|nv|as|asa|ab|aps|oy|oyj|lda|ltda|sp zoo|sro|doo|kft|zrt|sti|san tic|ooo|' +
    '股份有限公司|有限责任公司|有限公司)$',
)
const shortForms: Record<string, string> = {
  limited: 'ltd',
  company: 'co',
  corporation: 'corp',
  incorporated: 'inc',
  sau: 'sa',
  slu: 'sl',
  sanayi: 'san',
  ticaret: 'tic',
  sirketi: 'sti',
}
const longForm = new RegExp(`(?<= )(?:${Object.keys(shortForms).join('|')})(?= |$)`, 'g')
/** Letters that banks write as two, or without their accent: "Müller" is "MUELLER" or "MULLER". */
const digraphs: Record<string, string> = { ä: 'ae', ö: 'oe', ü: 'ue', ø: 'oe', å: 'aa' }

/** Splits a name into its words (`text`) and the legal forms behind them. */
function withoutForms(name: string) {
  let text = withJoinedLetters(name)
    .replace(/ (?:and|und|et|y|ve)(?= )/g, '')
    .replace(longForm, (word) => shortForms[word])
    .replace(/ ?((?:股份有限|有限责任|有限)公司)$/, ' $1')
  const forms: string[] = []
  for (let found; (found = legalForm.exec(text)); text = text.slice(0, found.index)) forms.push(found[0])
  return { text, forms }
}

type Name = ReturnType<typeof withoutForms>

/** Each payment of a bank statement is compared with all customers: names are split only once. */
const spellings = new Map<string, Name[]>()
function spellingsOf(name: string) {
  let found = spellings.get(name)
  if (!found) {
    const text = normalized(name).normalize('NFC')
    found = [...new Set([text, text.replace(/[äöüøå]/g, (letter) => digraphs[letter])])].map(withoutForms)
    spellings.set(name, found)
  }
  return found
}

/** "Kessler AG" and "Kessler GmbH" are two companies, "Kessler Co., Ltd" and "Kessler Ltd" are one. */
function haveOtherForms({ forms }: Name, { forms: others }: Name) {
  const [few, many] = forms.length < others.length ? [forms, others] : [others, forms]
  return few.some((form) => !many.includes(form))
}

/** Whether a name has the words of a shorter one, or begins with it: banks cut long names off. */
const holdsName = ({ text }: Name, { text: part }: Name) =>
  !!part &&
  (` ${text} `.includes(/\p{Script=Han}/u.test(part) ? part : ` ${part} `) ||
    (part.length > 15 && text.startsWith(part)))

/**
 * Compares the names of two companies, as customers, banks and colleagues write them: "same" if only spelling or legal form
 * differ ("Casa Olivar S.L.", "CASA OLIVAR"), "part" if one name is a part of the other. Companies may have similar names:
 * where money or a record depends on it, only one of them may match.
 */
export function compareNames(one: string, other: string): 'same' | 'part' | undefined {
  let likeness: 'part' | undefined
  for (const name of spellingsOf(one))
    for (const written of spellingsOf(other)) {
      if (haveOtherForms(name, written)) continue
      if (name.text && name.text === written.text) return 'same'
      if (holdsName(name, written) || holdsName(written, name)) likeness = 'part'
    }
  return likeness
}

/** A name has at most two spellings: these find customers by either. */
const spellingKeys = [0, -1].map((at) => (company: StoredCompany) => spellingsOf(company.name).at(at)!.text)

/** The first customer whose name `compareNames` calls the same. */
export const companyNamedLike = (name: string) =>
  spellingsOf(name)
    .flatMap(({ text }) => spellingKeys.flatMap((key) => companies.by(key, text)))
    .find((company) => compareNames(company.name, name) === 'same')

/** The comma between two payers, but not the one in "Acme Co., Ltd". */
const separator = /[,，](?!\s*(?:co|corp|inc|ltd|limited|llc|plc|gmbh|s\.?a|lda)\.?\s*(?:[,，]|$))/i

/** Compares the payer of a receipt with a customer's name, and with the payers of his earlier receipts. */
export function comparePayer(payer: string, { name, payName }: Pick<StoredCompany, 'name' | 'payName'>) {
  const found = [name, ...(payName ?? '').split(separator)].map((known) => compareNames(payer, known))
  return found.find((likeness) => likeness === 'same') ?? found.find(Boolean)
}
