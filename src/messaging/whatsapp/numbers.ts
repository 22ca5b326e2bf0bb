/** The form in which the service knows numbers: +12 345, 0044 12 and 0123 become 12345, 4412 and 123. */
export const normalizeWaNumber = (number?: string | number | null) =>
  String(number ?? '')
    .replace(/[+ ]/g, '')
    .replace(/^00/, '')
    .replace(/^0/, '')
