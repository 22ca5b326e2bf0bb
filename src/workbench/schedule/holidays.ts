const fixed: Record<string, string> = { '01-01': '元旦', '12-24': '圣诞前夜', '12-25': '圣诞节' }

/** Holidays that depend on the moon: each year's date has to be listed. */
const lunar = [
  {
    name: '开斋节',
    days:
      '2025-03-31 2026-03-20 2027-03-10 2028-02-27 2029-02-15 ' +
      '2030-02-04 2031-01-24 2032-01-14 2033-01-02 2033-12-23',
  },
  {
    name: '古尔邦节',
    days:
      '2025-06-06 2026-05-27 2027-05-16 2028-05-05 2029-04-24 ' +
      '2030-04-13 2031-04-02 2032-03-22 2033-03-11 2034-03-01',
  },
]

/** The holiday on a day ("yyyy-MM-dd") that customers celebrate; untranslated. */
export const holidayOn = (day: string) => fixed[day.slice(5)] ?? lunar.find(({ days }) => days.includes(day))?.name
