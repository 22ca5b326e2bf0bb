/*
 * Plays one salesperson's Facebook work in order: an account is authorised in a popup, which puts
 * it online, then a contact's comments are read and answered, and the talk goes on in Messenger.
 * The steps build on each other, since the reply claims the contact whose chat is used afterwards.
 */
import { expect, test } from './fixtures'
import { said } from './said'

test.use({ language: 'en' })

test('a comment on a Facebook page is answered', async ({ signIn, service }) => {
  const page = await signIn('sales', 'fbmessage')
  await expect(page.getByText('Offline')).toBeVisible()

  // The wait begins before the click and is awaited after it, so a popup that opens at once is not
  // missed.
  const popup = page.waitForEvent('popup')
  await page.getByRole('button', { name: 'Facebook Authorization' }).click()
  const login = await popup
  await login.getByRole('link', { name: 'Lily Lin' }).click()
  await expect(login.getByText('You can close this page')).toBeVisible()
  await login.close()
  await said(page, 'Authorised, logging in to Facebook')
  await expect(page.getByText('Lily Lin Online')).toBeVisible()

  const contact = page.getByRole('row', { name: /Marta Ruiz.*carton sizes/ })
  await contact.getByRole('button').click()
  const comments = page.getByRole('article')
  await expect(comments).toHaveCount(10)
  await page.getByRole('button', { name: 'Load More' }).click()
  await expect(comments).toHaveCount(12)
  await expect(page.getByText('No More Data')).toBeVisible()

  await comments.first().getByRole('button', { name: 'Reply' }).click()
  await page.getByPlaceholder('Reply to @Marta Ruiz').fill('60 × 40 × 35 cm, twelve in each.')
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await said(page, 'Replied Successfully!')
  await expect(comments.first()).toContainText('twelve in each')
  // The reply starts the list again at its first page: 10 comments, then 12 after loading more,
  // now 10.
  await expect(comments).toHaveCount(10)
  await expect(contact).toContainText('Claimed')

  // The customer answers in Messenger while the conversation is open.
  await page.getByRole('button', { name: 'Messenger' }).click()
  const chat = page.getByRole('region', { name: 'Messenger' })
  await expect(chat.getByText('Which sizes do you need?').last()).toBeVisible()
  // The page shares the client's browser context, so the fixture closes it too.
  const outside = await page.context().newPage()
  await outside.goto(service.origin + '/outside')
  await outside.getByLabel('What to write on Facebook').fill('Thank you, that fits!')
  await outside.getByRole('button', { name: 'Send by Messenger' }).click()
  await expect(chat.getByText('Thank you, that fits!')).toBeVisible()
  await chat.getByPlaceholder('Write a Messenger message').fill('You are welcome.')
  await chat.getByPlaceholder('Write a Messenger message').press('Enter')
  // Exactly one match passes; the answer shown twice would not.
  await expect(chat.getByText('You are welcome.')).toHaveCount(1)
})
