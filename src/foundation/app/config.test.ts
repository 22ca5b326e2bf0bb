/*
 * Checks that `configure` fills in what an old settings file lacks, measured by the shipped file.
 */
import { expect, test } from 'vitest'
import shipped from '../../../public/static/basicinfo.json'
import { basicinfo, configure } from './config'

test('a settings file of the first version gets the usual values of all newer settings', () => {
  const first = {
    baseurl: 'https://service.example',
    appname: 'Ours',
    title: 'Ours',
    companyname: 'Ours',
    osspreview: [],
  }
  configure(first)
  // Empty shipped values are skipped: `configure` may derive them, as `helpSite` from `baseurl`.
  const newer = Object.entries(shipped).filter(([name, value]) => value && !(name in first))
  expect(basicinfo).toMatchObject(Object.fromEntries(newer))
})
