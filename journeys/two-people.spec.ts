import type { Page } from '@playwright/test'
import { purchases } from '../demo-backend/flow/records'
import { expect, test } from './fixtures'

async function save(page: Page) {
  const stored = page.waitForResponse('**/purchase/save')
  const button = page.getByRole('button', { name: '修改', exact: true })
  await button.click()
  await stored
  await expect(button).toBeEnabled()
}

test('two people at one purchase order keep each other’s work', async ({ signIn }) => {
  const { id } = purchases.find(({ approveState }) => approveState === 1)!
  const address = `waitbuyproduct?from=purchasedetail&cmd=edit&id=${id}`
  const [buyer, manager] = await Promise.all([signIn('buyer', address), signIn('purchasing-manager', address)])
  const price = manager.getByLabel('含税采购价')
  await expect(price).toHaveValue(/\d/)
  await buyer.getByLabel('唛头').fill('N/M')
  await buyer.getByLabel('含税采购价').fill('40')
  await save(buyer)

  // The manager's form shows the buyer's new price and total by itself, without a question.
  await expect(price).toHaveValue('40')
  await manager.getByLabel('付款详情').fill('30 days after B/L')
  await save(manager)

  // The buyer's form takes over the manager's change, and a message names the field.
  await buyer.getByLabel('备注').last().fill('Urgent')
  await Promise.all([save(buyer), buyer.getByText('已并入别人刚保存的修改：付款详情').waitFor()])
  await manager.reload()
  await expect(price).toHaveValue('40')
  for (const [field, value] of [
    ['唛头', 'N/M'],
    ['付款详情', '30 days after B/L'],
    ['备注', 'Urgent'],
  ])
    // prettier-ignore
    await expect(manager.getByLabel(field).last()).toHaveValue(value)
})
