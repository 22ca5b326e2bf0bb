import { $http } from '@/foundation'
import type { OfferDetail, OfferNote } from '../sales.types'

/** A quotation, PI or order with its lines and costs. */
export const getOfferDetail = (id: number) => $http.get<OfferDetail>(`offers/${id}/detail?withunit=0&withimglist=0`)
export const deleteOffer = (id: number) => $http.do(`offer/deloffer?id=${id}`)

export const setExchangeRate = (id: number, exchangeRate: number) =>
  $http.post<{ exchangeRate: number }>('offer/updateExchangeRate', { id, exchangeRate })
export const reloadCustomerName = (id: number) =>
  $http.post<{ companyName: string }>('offer/reloadCustomerName', { id })
/** `id`: of the line. `value`: per standard unit, in the base currency. */
export const setPurchasePrice = (id: number, value: unknown) =>
  $http.post<{ purchase: number }>('offer/updateProductPrice', { id, value })
export const setLabels = (id: number, label: string) => $http.post('offer/editOfferLabel', { id, label })

/** Submits a quotation, PI or order to an approver. The answer is a text for the user. */
export const submitOffer = (id: number, approveUserid: number) =>
  $http.post<string>('offer/addOffertoApprove', { id, approveUserid })

export const setMerchandisers = (offerid: number, ids: number[]) =>
  $http.post<{ mers: string }>('offer/updateMers', { mers: ids.join(','), offerid })

export const getChanges = (id: number) =>
  $http.getList<{ userName: string; createTime: string; content: string }>(`offer/getChangeRecord?id=${id}`)

export const saveNote = (note: OfferNote) => $http.post<OfferNote>('offer/addOfferComment2', note)
export const deleteNote = (note: OfferNote) => $http.post('offer/delOfferComment', note)

export interface WholeShipment {
  waybillCode: string
  waybillCode2: string
  deliveryDate: string
  needDeclaration: '是' | '否'
}
/** Puts all lines of an order on one new shipment. */
export const shipWhole = (id: number, shipment: WholeShipment) =>
  $http.post<{ id: number }>('waybill/createWaybillbyOrder', { ...shipment, id })
