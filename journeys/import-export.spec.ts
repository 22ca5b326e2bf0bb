/*
 * Drives one import and one export through the browser and checks both ends of each. A workbook
 * built in memory goes into the import dialog while the answer of the backend action is held back,
 * so progress lines and final lines can be told apart. The imported customers are then searched
 * for and exported, first with a wrong code and then with the right one. The download is read back
 * to compare its names with the rows that went in.
 */
import { readSheet } from 'read-excel-file/node'
import writeSheets from 'write-excel-file/node'
import { findAction } from '../demo-backend/actions'
import { expect, test } from './fixtures'
import { said } from './said'
import { typeInto } from './type'

const head = ['公司名', '国家地区', '级别', '来源', '联系人', '邮箱']
const customers = [
  ['Brightwater Living ApS', '丹麦', 'B', '展会', 'Mette Holm', 'mette@brightwater.example'],
  ['Brightwater Living ApS', '丹麦', 'B', '展会', 'Jonas Bech', 'jonas@brightwater.example'],
  ['Brightwater Outdoor GmbH', '德国', 'C', '展会', 'Katja Lorenz', 'katja@brightwater-outdoor.example'],
]

// The code sits in the environment of the whole process, so it is removed even when the test
// fails. The void makes the hook return undefined instead of the result of delete.
test.afterEach(() => void delete process.env.DEMO_CODE)

test('customers come in from a spreadsheet and go out into one against a code', async ({ signIn }) => {
  process.env.DEMO_CODE = '1234'
  const page = await signIn('manager', 'customerlist')

  // Delay the answer, so that the progress lines before it can be checked.
  let reply = () => {}
  // A promise runs its executor at once, so reply is the real release function as soon as this
  // line is done.
  const held = new Promise<void>((release) => (reply = release))
  const action = findAction('api/company/importCompany')!
  const { run } = action
  // The import itself runs without delay and only its answer waits for reply().
  action.run = async (call) => {
    const answer = await run(call)
    await held
    return answer
  }
  await page.getByRole('button', { name: '操作', exact: true }).click()
  await page.getByRole('menuitem', { name: '导入', exact: true }).click()
  const importing = page.getByRole('dialog', { name: '批量导入客户' })
  await importing.locator('input[type=file]').setInputFiles({
    name: '客户.xlsx',
    mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    buffer: await writeSheets([{ data: [head, ...customers], sheet: '数据' }]).toBuffer(),
  })
  const lines = importing.getByRole('log').locator('p')
  await expect(lines.first()).toHaveText('共3条，成功3条，失败0条')
  reply()
  // The wrapper calls the captured run, so putting the action back does not disturb a call that is
  // still under way.
  action.run = run
  // Row numbers count the heading as row 1. The first two customers share a company name, so rows
  // 2 and 3 become one customer with two contacts, and row 4 becomes the other: three rows, two
  // customers.
  await expect(lines).toHaveText([
    '共3条，成功3条，失败0条',
    '第2, 3行：Brightwater Living ApS：导入成功，2个联系人',
    '第4行：Brightwater Outdoor GmbH：导入成功，1个联系人',
    '导入完成',
  ])
  await page.keyboard.press('Escape')

  const search = page.getByPlaceholder('公司名,联系人,邮箱,其他')
  await search.fill('Brightwater')
  await search.press('Enter')
  await expect(page.getByText('共 2 条')).toBeVisible()
  await expect(page.getByRole('row').filter({ hasText: 'Brightwater Living ApS' })).toContainText('Mette Holm')

  await page.getByRole('button', { name: '操作', exact: true }).click()
  await page.getByRole('menuitem', { name: '导出', exact: true }).click()
  const exporting = page.getByRole('dialog', { name: '导出客户' })
  await exporting.getByRole('button', { name: '获取验证码' }).click()
  await said(page, '验证码已发出，请注意查收')

  const files: string[] = []
  // Listening starts before the wrong code is sent, so a download that it set off would be
  // recorded.
  page.on('download', (file) => files.push(file.suggestedFilename()))
  await typeInto(exporting, '4321')
  await exporting.getByRole('button', { name: '导出全部' }).click()
  await said(page, '验证码错误或已过期')
  expect(files).toEqual([])

  // The wait begins before the click and is awaited after it, or a quick download could be missed.
  const download = page.waitForEvent('download')
  await exporting.getByRole('textbox', { name: '验证码' }).fill('1234')
  await exporting.getByRole('button', { name: '导出全部' }).click()
  const file = await download
  expect(file.suggestedFilename()).toMatch(/^客户-.*\.xlsx$/)
  // Only the first column counts here, and arrayContaining lets the heading and other customers
  // stand beside the two names.
  const names = (await readSheet(await file.path())).map(([name]) => name)
  expect(names).toEqual(expect.arrayContaining(['Brightwater Living ApS', 'Brightwater Outdoor GmbH']))
})
