import { watch } from 'vue'
import { session } from './session'

/** What stands in for figures that a user may not see: in records, and in price cells and totals. */
export const hiddenFigure = '***'
export const hiddenPrice = '******'

/** Whether the user holds one of the rights, at the time of the call. */
export function hasRight(...codes: number[]): boolean {
  return codes.some((code) => session.user?.auths?.includes(code))
}

/** Runs when the service has given the user other rights. */
export const onRenewedRights = (handle: () => void) =>
  watch(() => [session.user?.auths, session.user?.roles].join('|'), handle)

/** The user's rights as a screen finds them when it is created; a later renewal counts for later screens. */
export function useRights() {
  const isSale = hasRight(305)
  const isMerchandiser = hasRight(406)
  const isFinance = hasRight(604)
  const isPurchase = hasRight(801)
  return {
    isAdmin: hasRight(116),
    isSale,
    isSaleManger: hasRight(1001, 1002),
    isFinance,
    isPurchase,
    isMerchandiser,
    isSensitive: hasRight(504),
    isxiaoshou: isSale,
    isgendan: isMerchandiser,
    iscaiwu: isFinance,
    iscaigou: isPurchase,
    ischanpin: hasRight(501),
    isgongyingshangguanli: hasRight(804),
  }
}
