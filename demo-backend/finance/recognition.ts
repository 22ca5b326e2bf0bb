import type { Recognised } from '../../src/finance/invoices/invoices.api'
import { round } from '../../src/foundation/util/decimals'
import { invoices, suppliers } from '../flow/records'
import { below } from '../random'
import { today } from '../time'

/** Reads an invoice's picture: whatever it shows, it is the next one of some supplier. */
export function recognised(url: string): Recognised {
  const issuers = suppliers.filter(({ itaxpayerno }) => !!itaxpayerno)
  const { id, companyName, idrawer, itaxpayerno, iaddress, ibank, iphone, iaccount, product } =
    issuers[below(issuers.length)]
  const taxmoney = 1130 * (1 + below(20))
  const invoiceno = `33${today().replaceAll('-', '')}${String(invoices.next).padStart(4, '0')}${id}`
  return {
    pic: { url },
    data: {
      idrawer,
      itaxpayerno,
      iaddress,
      ibank,
      iphone,
      iaccount,
      product,
      taxmoney,
      invoiceno,
      supplierName: companyName,
      money: round(taxmoney / 1.13, 2),
      invoiceDate: today(),
    },
  }
}
