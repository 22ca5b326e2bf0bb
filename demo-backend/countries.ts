import { unaccented } from './lists'

/** ISO code and hours from UTC of the capital's (or the largest city's) standard time. */
const zones =
  'AF4.5 AX2 AL1 DZ1 AS-11 AD1 AO1 AI-4 AG-4 AR-3 AM4 AW-4 AU10 AT1 AZ4 BS-5 BH3 BD6 BB-4 BY3 BE1 BZ-6 BJ1 BM-4 ' +
  'BT6 BO-4 BQ-4 BA1 BW2 BR-3 IO6 BN8 BG2 BF0 BI2 CV-1 KH7 CM1 CA-5 KY-5 CF1 TD1 CL-4 CN8 CX7 CC6.5 CO-5 KM3 CG1 CD1 ' +
  'CK-10 CR-6 CI0 HR1 CU-5 CW-4 CY2 CZ1 DK1 DJ3 DM-4 DO-4 EC-5 EG2 SV-6 GQ1 ER3 EE2 SZ2 ET3 FK-3 FO0 FJ12 FI2 FR1 ' +
  'GF-3 PF-10 TF5 GA1 GM0 GE4 DE1 GH0 GI1 GR2 GL-2 GD-4 GP-4 GU10 GT-6 GG0 GN0 GW0 GY-4 HT-5 VA1 HN-6 HK8 HU1 IS0 ' +
  'IN5.5 ID7 IR3.5 IQ3 IE0 IM0 IL2 IT1 JM-5 JP9 JE0 JO3 KZ5 KE3 KI12 KP9 KR9 KW3 KG6 LA7 LV2 LB2 LS2 LR0 LY2 LI1 LT2 ' +
  'LU1 MO8 MG3 MW2 MY8 MV5 ML0 MT1 MH12 MQ-4 MR0 MU4 YT3 MX-6 FM11 MD2 MC1 MN8 ME1 MS-4 MA1 MZ2 MM6.5 NA2 NR12 NP5.75 ' +
  'NL1 NC11 NZ12 NI-6 NE1 NG1 NU-11 NF11 MK1 MP10 NO1 OM4 PK5 PW9 PS2 PA-5 PG10 PY-3 PE-5 PH8 PN-8 PL1 PT0 PR-4 QA3 ' +
  'RE4 RO2 RU3 RW2 BL-4 SH0 KN-4 LC-4 MF-4 PM-3 VC-4 WS13 SM1 ST0 SA3 SN0 RS1 SC4 SL0 SG8 SX-4 SK1 SI1 SB11 SO3 ZA2 ' +
  'GS-2 SS2 ES1 LK5.5 SD2 SR-3 SJ1 SE1 CH1 SY3 TW8 TJ5 TZ3 TH7 TL9 TG0 TK13 TO13 TT-4 TN1 TR3 TM5 TC-5 TV12 UG3 UA2 ' +
  'AE4 GB0 US-5 UM-11 UY-3 UZ5 VU11 VE-4 VN7 VG-4 VI-4 WF12 EH1 YE3 ZM2 ZW2 AQ0'

/** Countries whose clocks change during the year, by a city where it is always as late as in their capitals. */
const changingClocks = {
  'Europe/London': 'FO GB GG IE IM JE PT',
  'Europe/Berlin': 'AD AL AT BA BE CH CZ DE DK ES FR GI HR HU IT LI LU MC ME MK MT NL NO PL RS SE SI SJ SK SM VA',
  'Europe/Athens': 'AX BG CY EE FI GR LT LV MD RO UA',
  'America/New_York': 'BS CA HT TC US',
  'America/Havana': 'CU',
  'America/Santiago': 'CL',
  'America/Godthab': 'GL',
  'America/Miquelon': 'PM',
  'Atlantic/Bermuda': 'BM',
  'Africa/Cairo': 'EG',
  'Africa/Casablanca': 'EH MA',
  'Asia/Beirut': 'LB',
  'Asia/Gaza': 'PS',
  'Asia/Jerusalem': 'IL',
  'Australia/Sydney': 'AU',
  'Pacific/Auckland': 'NZ',
  'Pacific/Norfolk': 'NF',
}

/** Where the usual name in the trade differs from the locale data's. */
const names: Record<string, [string, string]> = {
  HK: ['中国香港', 'Hong Kong'],
  MO: ['中国澳门', 'Macao'],
  TW: ['中国台湾', 'Taiwan'],
  MM: ['缅甸', 'Myanmar'],
  TR: ['土耳其', 'Turkey'],
  CZ: ['捷克', 'Czech Republic'],
  CD: ['刚果（金）', 'DR Congo'],
  CG: ['刚果（布）', 'Republic of the Congo'],
  PS: ['巴勒斯坦', 'Palestine'],
}

export interface Country {
  id: number
  code: string
  countryCname: string
  countryEname: string
  /** Hours from UTC, in standard time. */
  timeZone: number
}

const chinese = new Intl.DisplayNames('zh-CN', { type: 'region' })
const english = new Intl.DisplayNames('en', { type: 'region' })

export const countries: Country[] = zones.split(' ').map((entry, index) => {
  const code = entry.slice(0, 2)
  const [countryCname, countryEname] = names[code] ?? [chinese.of(code)!, english.of(code)!]
  return { id: index + 1, code, countryCname, countryEname, timeZone: Number(entry.slice(2)) }
})

export const countryByCode = (code: string) => countries.find((country) => country.code === code)!
export const countryName = (id?: number) => countries[Number(id) - 1]?.countryCname ?? ''

/** Names that people write beside those above and those of the locale data, such as "Türkiye", "UK" and "香港". Untranslated. */
const otherNames = {
  USA: 'US',
  UAE: 'AE',
  阿联酋: 'AE',
  'The Netherlands': 'NL',
  'Russian Federation': 'RU',
  'Viet Nam': 'VN',
  Korea: 'KR',
  'Republic of Korea': 'KR',
  'Ivory Coast': 'CI',
  'Cabo Verde': 'CV',
}
const shortNames = ['zh-CN', 'en'].map(
  (language) => new Intl.DisplayNames(language, { type: 'region', style: 'short' }),
)
const plain = (name: string) =>
  unaccented(name)
    .replace('&', 'and')
    .replace(/[^\p{L}]/gu, '')
const countriesByName = new Map([
  ...countries.flatMap((country) => {
    const localeNames = [chinese, english, ...shortNames].map((names) => names.of(country.code)!)
    const { countryCname, countryEname } = country
    // Templates offer both names in one cell: "德国 Germany".
    const spellings = [country.code, countryCname, countryEname, countryCname + countryEname, ...localeNames]
    return spellings.map((name) => [plain(name), country] as const)
  }),
  ...Object.entries(otherNames).map(([name, code]) => [plain(name), countryByCode(code)] as const),
])
// Namibia's code: "N/A" and "NA" mean that the country isn't known.
countriesByName.delete('na')
/** The Chinese name of a country, which lists and customers use, from any name that it has, or from its code. */
export const countryNamed = (name: string) => countriesByName.get(plain(name))?.countryCname
/** The column of imported sheets that names a country. */
export const countryColumn = {
  title: '国家地区',
  also: ['国家', '国别'],
  values: () => countries.map(({ countryCname }) => countryCname),
  find: countryNamed,
}

function hoursFromUtc(timeZone: string) {
  const clock = new Date().toLocaleString('sv', { timeZone })
  return Math.round((Date.parse(`${clock}Z`) - Date.now()) / 900_000) / 4
}

/** With the hours from UTC that clocks there show today. */
export function countriesToday(): Country[] {
  const hours = new Map(
    Object.entries(changingClocks).flatMap(([city, codes]) => {
      const now = hoursFromUtc(city)
      return codes.split(' ').map((code) => [code, now])
    }),
  )
  return countries.map((country) => ({ ...country, timeZone: hours.get(country.code) ?? country.timeZone }))
}
