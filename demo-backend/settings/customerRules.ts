/*
 * Registers, on import, the actions behind the customer settings: levels, limits, pool switches,
 * mail suffixes, dictionary, scales and regions. An action that writes first calls
 * `need('administer')`, then validates, then saves; `refuse` ends the request, so a refusal comes
 * before anything is stored. Pool switches and mail suffixes share the single row that `rule`
 * returns. Customers and saved searches hold dictionary entries by name, not by id, which is why a
 * rename has to be carried into both.
 */
import { actions, data, done, refuse, type Call } from '../actions'
import {
  areas,
  collects,
  companies,
  dictionary,
  dictionaryEntries,
  dictionaryFields,
  poolSettings,
  scales,
  type StatArea,
} from '../customers/records'
import { commonSuffixes } from '../customers/validity'
import { countries } from '../countries'
import { blank, existingId, parseForm } from '../flow/forms'
import { isActiveUser } from '../people'
import { companyLevels, users } from '../seed/organisation'
import { trimmed } from '../texts'

const nameOf = (name: unknown) => trimmed(name) || refuse('名称不能为空')
/**
 * Keeps a blank apart from zero, as a blank means that nothing is set: '' stays '', '0' becomes 0,
 * '12' becomes 12 and 'abc' becomes 0.
 */
const amount = (typed: unknown) => (trimmed(typed) ? Number(typed) || 0 : '')
/**
 * Accepts 1 as number or text; everything else, a missing value included, counts as off.
 */
const toFlag = (value: unknown) => (Number(value) === 1 ? 1 : 0)

/**
 * The starting values for `parseForm`. Numbers start as null, so that a limit which isn't set
 * differs from a limit of 0.
 */
const emptyLevel = {
  ...blank('', 'name desc'),
  ...blank(null as number | null, 'maxAdd contact2Remind oao oac uao uac'),
}

/**
 * The type of an entry decides which field of the customer is compared, so equal names of
 * different types don't mix.
 */
const customersWith = ({ type, name }: { type: 1 | 2 | 3 | 4; name: string }) =>
  companies.filter((company) => company[dictionaryFields[type]] === name)

/** Renames a dictionary entry in all saved searches. */
function renameInConditions(field: string, previousName: string, name: string) {
  const renamed = (value: unknown) => (value === previousName ? name : value)
  // Loops over a copy, since the table is saved to meanwhile. A search without this field stays as
  // it is: its value is undefined, and `JSON.stringify` leaves such a property out.
  for (const { id, querys } of [...collects.rows]) {
    const query = JSON.parse(querys)
    const value = query[field]
    query[field] = Array.isArray(value) ? value.map(renamed) : renamed(value)
    collects.save({ id, querys: JSON.stringify(query) })
  }
}

const rule = () => poolSettings.rows[0]
/**
 * `sent` is needed where the request names the field differently from the table: `showalltab` is
 * stored as `showtab`.
 */
const poolSwitch = (field: 'showtab' | 'showphone' | 'showcontact', sent: string = field) => {
  return ({ args, need }: Call) => {
    need('administer')
    poolSettings.save({ id: rule().id, [field]: toFlag(args[sent]) })
    return done()
  }
}

function changeSuffixes({ args, need }: Call, change: (list: string[], suffix: string) => string[]) {
  need('administer')
  const suffix = String(args.email_suffix ?? '')
    .trim()
    .toLowerCase()
    .replace(/^@/, '')
  // Splitting an empty text gives one empty entry, which the filter drops.
  const list = rule().email_suffix.split(',').filter(Boolean)
  return data(poolSettings.save({ id: rule().id, email_suffix: change(list, suffix).join(',') }))
}

/**
 * The countries come in the order of `countries`, not in that of the region's own ids.
 */
const withCountries = ({ id, cname, countryids }: StatArea) => ({
  id,
  cname,
  areaCountryList: countries
    .filter((country) => countryids.includes(country.id))
    .map((country) => ({
      id: country.id,
      country_id: country.id,
      all_name: country.countryCname,
      country_ename: country.countryEname,
    })),
})

actions({
  'setting/addCompanyLevel'({ args, need }) {
    need('administer')
    const name = nameOf(args.name)
    const id = existingId(companyLevels, args.id)
    // The level itself is left out, so it can be saved with its name unchanged.
    if (companyLevels.find((level) => level.name === name && level.id !== id)) refuse('名称已存在')
    // Sent fields win over stored ones, and those not sent keep their stored value. `id` and
    // `name` come last so that the checked values are the ones saved.
    return data(companyLevels.save({ ...parseForm(emptyLevel, { ...companyLevels.get(id), ...args }), id, name }))
  },
  'setting/delCompanyLevel'({ id, need }) {
    need('administer')
    if (companies.find(({ levelid }) => levelid === id)) refuse('还有客户属于此级别，不能删除')
    companyLevels.remove(id)
    return done()
  },

  'setting/getMaxCompanyList'({ need }) {
    need('administer')
    const countOf = (userId: number) => companies.filter(({ user_id }) => user_id === userId).length
    const people = users.filter(({ id }) => isActiveUser(id))
    return data(people.map(({ id, cname, maxCompany }) => ({ id, cname, maxCompany, companyCount: countOf(id) })))
  },
  'setting/updateMaxCompany'({ args, id, need }) {
    need('administer')
    if (!users.get(id)) refuse('参数错误')
    users.save({ id, maxCompany: amount(args.maxCompany) })
    return done()
  },

  'config/getcustomerconfig': () => data(rule()),
  'setting/getCompanySet': () => data(rule()),
  'config/showAlltab': poolSwitch('showtab', 'showalltab'),
  'config/showCompanyPhone': poolSwitch('showphone'),
  'config/showContact': poolSwitch('showcontact'),
  'config/updateautofullsup'({ args, need }) {
    need('administer')
    const { is_autofullsup, autofullsupday } = args
    poolSettings.save({
      id: rule().id,
      is_autofullsup: toFlag(is_autofullsup),
      autofullsupday: amount(autofullsupday),
    })
    return done()
  },

  'config/getCommonEmailSuffix': () => data(commonSuffixes),
  'config/updateEmailSuffix': (call) => changeSuffixes(call, (list, suffix) => [...new Set([...list, suffix])]),
  'config/delEmailSuffix': (call) => changeSuffixes(call, (list, suffix) => list.filter((other) => other !== suffix)),

  'setting/getIndustry': () => data(dictionaryEntries('industry')),
  'setting/getCompanyProgress': () => data(dictionaryEntries('jinzhan')),
  'setting/getCompanyType': () => data(dictionaryEntries('type')),
  'setting/addCompanyDict'({ args, id, need }) {
    need('administer')
    const name = nameOf(args.name)
    const stored = dictionary.get(id)
    // A known entry keeps its type whatever is sent, since its name is stored in the customer
    // field of that type.
    const type: keyof typeof dictionaryFields = stored?.type ?? args.type
    const field = dictionaryFields[type]
    if (!field || stored?.isforbid) refuse('参数错误')
    const entries = dictionaryEntries(field)
    // Compares objects, not ids: an entry can keep its own name only as long as
    // `dictionaryEntries` hands out the same objects as `dictionary.get`.
    if (entries.some((entry) => entry.name === name && entry !== stored)) refuse('名称已存在')
    if (!stored) {
      if (entries.length >= 100) refuse('字典最多不超过100个')
      // The new entry goes behind the last one; in an empty dictionary it gets place 1.
      return data(dictionary.add({ type, name, isforbid: 0, place: (entries.at(-1)?.place ?? 0) + 1 }))
    }
    // Customers and searches are found by the old name, so they must be changed before the entry
    // itself is.
    for (const company of customersWith(stored)) companies.save({ id: company.id, [field]: name })
    renameInConditions(field, stored.name, name)
    return data(dictionary.save({ id, name }))
  },
  'setting/delCompanyDict'({ id, need }) {
    need('administer')
    const entry = dictionary.get(id) ?? refuse('参数错误')
    if (entry.isforbid) refuse('参数错误')
    const { length } = customersWith(entry)
    if (length) refuse('有{}个客户使用“{}”，请先修改客户信息', length, entry.name)
    dictionary.remove(id)
    return done()
  },
  'setting/updateCompanySort'({ args, need }) {
    need('administer')
    ;(args.idList as number[]).forEach((id, place) => dictionary.get(id) && dictionary.save({ id, place }))
    return done()
  },

  'setting/addCompanyScale'({ args, need }) {
    need('administer')
    const [minMoney, maxMoney] = [amount(args.minMoney), amount(args.maxMoney)]
    // Both ends must be given; they may be equal.
    if (minMoney === '' || maxMoney === '' || minMoney > maxMoney) refuse('请填写正确的金额范围')
    return data(scales.save({ id: existingId(scales, args.id), name: nameOf(args.name), minMoney, maxMoney }))
  },
  'setting/delCompanyScale'({ id, need }) {
    need('administer')
    scales.remove(id)
    return done()
  },

  'setting/getAreaCountryList': () => data(areas.rows.map(withCountries)),
  'setting/addArea'({ args, id, need }) {
    need('administer')
    const cname = nameOf(args.cname)
    // An unknown id creates a region without countries. For a known one only the name is saved, so
    // its countries stay.
    return data(withCountries(areas.get(id) ? areas.save({ id, cname }) : areas.add({ cname, countryids: [] })))
  },
  'setting/delArea'({ id, need }) {
    need('administer')
    if (areas.get(id)?.countryids.length) refuse('请先清空国家地区')
    areas.remove(id)
    return done()
  },
  'setting/updateAreaCountry'({ args, need }) {
    need('administer')
    const [country, target] = [Number(args.country_id), Number(args.newarea_id)]
    if (!areas.get(target)) refuse('参数错误')
    // Takes the country out of each region and appends it to the target in the same pass, so it
    // ends up in one region only: moving 2 from [1, 2] to [3] gives [1] and [3, 2].
    for (const { id, countryids } of areas.rows) {
      const others = countryids.filter((other) => other !== country)
      areas.save({ id, countryids: id === target ? [...others, country] : others })
    }
    return done()
  },
})
