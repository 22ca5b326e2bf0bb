import { $http, queryText } from '@/foundation'

/** An entry of the organisation's shared address book, which is separate from the contacts of customers. */
export interface AddressContact {
  id?: number
  name: string
  company?: string
  email?: string
  phone?: string
  /** The person's position. */
  department?: string
  type?: string
  /** 公开: the whole company sees it; 私有: only its creator. */
  attr: '公开' | '私有'
  remark?: string
  user_cname?: string
}

export async function getAddressList(keyword?: string) {
  const reply = await $http.get<{ list: AddressContact[] }>(
    'contact/getlist' + queryText({ keyword: keyword || undefined }),
  )
  return { ...reply, data: reply.data?.list }
}
/** Adds an entry, or changes the one with the contact's id. */
export const saveAddress = (contact: AddressContact) => $http.post('contact/addContact', contact)
export const deleteAddress = (id: number) => $http.do(`contact/delContact?id=${id}`)
