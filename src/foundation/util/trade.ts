/** Choices that are stored as the chosen text. */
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
