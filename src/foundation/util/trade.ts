import { t } from '../i18n'

// Options that are stored as texts, not as numbers.
export const transportways = ['海运', '空运', '铁路', '快递', '汽运', '联运']
export const transportlist = transportways

export const tradeTermsList = 'EXW,FCA,FAS,FOB,CFR,CIF,CPT,CIP,DAP,DDP VAT Paid,DDP,DAT,DDU'.split(',')
export const tradeTermslist = tradeTermsList

export const packinglist = [
  '纸箱',
  '托盘',
  '木箱',
  '木架',
  '胶合板箱',
  '编织袋',
  '纸袋',
  '吨袋',
  '铁桶',
  '塑料桶',
  '纸板桶',
  '捆装',
  '卷装',
  '裸装',
  '散装',
]

/** The steps 1 to 8 of a shipment. */
const shipmentSteps = ['订舱', '发货', '报关', '装运', '提单', '交单', '到港', '完成']
export const shipmentStepFormatter = (step: number) => t(shipmentSteps[step - 1] ?? '')
