/** 1 and 3 list the costs apart, 2 and 4 have them in the unit prices; 1 and 2 are Chinese, 3 and 4 English. */
export type DocumentType = 1 | 2 | 3 | 4

export const isEnglish = (type: number) => type > 2
export const listsCosts = (type: number) => type % 2 === 1
