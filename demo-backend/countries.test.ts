/*
 * Checks the hours that `countriesToday` gives for a day and the spellings that `countryNamed`
 * recognises. The March day lies between two clock changes: the US has moved to -4, Germany is
 * still at 1.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { countriesToday, countryNamed } from './countries'

afterEach(() => void vi.useRealTimers())

test.each([
  ['2027-01-15', { GB: 0, DE: 1, US: -5, CL: -3, AU: 11, EG: 2, CN: 8, IN: 5.5 }],
  ['2027-03-20', { GB: 0, DE: 1, US: -4, CL: -3, AU: 11, EG: 2, CN: 8, IN: 5.5 }],
  ['2027-07-15', { GB: 1, DE: 2, US: -4, CL: -4, AU: 10, EG: 3, CN: 8, IN: 5.5 }],
])('on %s, clocks are as far from UTC as there', (day, hours) => {
  // Only `Date` is faked, since `hoursFromUtc` compares a city's clock with `Date.now()`. The date
  // has to be set before the call.
  vi.useFakeTimers({ now: new Date(day), toFake: ['Date'] })
  const found = countriesToday().filter(({ code }) => code in hours)
  expect(Object.fromEntries(found.map(({ code, timeZone }) => [code, timeZone]))).toEqual(hours)
})

test.each([
  ['土耳其', ['土耳其', 'Turkey', 'Türkiye', 'TURKIYE', 'TR']],
  ['科特迪瓦', ["Côte d'Ivoire", 'Cote d’Ivoire']],
  ['美国', ['USA', 'U.S.', 'United States', 'USA*']],
  ['阿拉伯联合酋长国', ['UAE', '阿联酋']],
  ['韩国', ['Korea', 'SOUTH KOREA', 'Republic of Korea']],
  ['中国香港', ['香港', 'Hong Kong', '中国香港 Hong Kong']],
  ['刚果（布）', ['刚果(布)', 'Republic of the Congo']],
  [undefined, ['', 'Congo', 'Atlantis', 'N/A', '#N/A']],
])('%s has the names %s', (country, names) => {
  expect(names.map(countryNamed)).toEqual(names.map(() => country))
})
