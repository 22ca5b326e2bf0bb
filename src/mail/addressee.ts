interface Receivers<Person> {
  to?: Person[]
  bcc?: Person[]
}

/**
 * The recipient for whom variables are filled in when all get the same mail: the only one in "收件人". Readers of hidden
 * copies would be greeted by that name, so nothing is filled in for them. Copies for the files don't count: those to
 * colleagues, and beside a letter to somebody outside a single one to an address that belongs to no customer.
 */
export function addresseeOf<Person>(
  { to = [], bcc = [] }: Receivers<Person>,
  kindOf: (person: Person) => 'colleague' | 'customer' | undefined,
): Person | undefined {
  if (to.length !== 1) return
  const outside = bcc.map(kindOf).filter((kind) => kind !== 'colleague')
  const isForFiles = outside.length === 1 && outside[0] !== 'customer' && kindOf(to[0]) !== 'colleague'
  return !outside.length || isForFiles ? to[0] : undefined
}
