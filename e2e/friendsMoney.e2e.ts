/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { copiedBy } from './copiedBy.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { button, press } from './press.ts'
import { tokensOf } from './tokensOf.ts'
import { type HomeOptions, visitHome } from './visitHome.ts'

const person: HomeOptions = {
  with: ['mail', 'stealth', 'sponsor'],
  holds: ({ evmAddress }) => [
    ['monad', evmAddress, '30'],
    ['monad', evmAddress, '50', 'AUSD'],
    ['monad', evmAddress, '20', 'USDC'],
  ],
  settings: { mail: { pollSeconds: 3 } },
}

async function setUpMessages(page: Page, handle: string, isPaid: boolean) {
  await press(page, 'Friends')
  await press(page, 'Set up messages')
  await press(page, 'Add 0.2 MON')
  await press(page, 'Publish my keys')
  await page.getByRole('textbox', { name: 'Pick a handle' }).fill(handle)
  const question = page.getByRole('checkbox', { name: /^Friends can pay me by it/ })
  await question.waitFor()
  await photograph(page, `handle-${handle}`)
  if (!isPaid) await question.click()
  await press(page, 'Claim this handle')
  await page.getByText('No conversations yet.').waitFor()
}

async function write(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Message', exact: true }).fill(text)
  await press(page, 'Send')
}

test('a friend is found, asked for an address, and paid what she asks for, twice', async () => {
  const first = await visitHome(person)
  const { page: ben, world, account: bens } = first
  const { page: ann, account: anns } = await visitHome({ ...person, beside: first })
  await Promise.all([setUpMessages(ben, 'ben', true), setUpMessages(ann, 'ann', false)])

  // What is shared is the address, although there is a contact card by now.
  await press(ben, /^@ben/)
  expect(await copiedBy(button(ben, 'Share').last())).toBe(bens.evmAddress)
  await look(ben, 'my-address')
  await ben.keyboard.press('Escape')

  // Whoever has the name can pay it.
  await press(ann, 'Pay someone')
  await ann.getByRole('textbox', { name: 'Name or address' }).fill('@ben')
  await press(ann, 'Next')
  await ann.getByText('How much for @ben?').waitFor()
  await ann.keyboard.press('Escape')
  await ann.keyboard.press('Escape')

  await press(ben, 'New message')
  await ben.getByRole('textbox', { name: 'To' }).fill('@ann')
  await ben.getByRole('textbox', { name: 'To' }).press('Enter')
  await ben.getByRole('textbox', { name: 'Your first message' }).fill('What do I owe you?')
  await press(ben, 'Start the conversation')

  // Ann can't be paid by name. There is a way on all the same.
  await press(ben, 'Send money')
  await ben.getByText('@ann hasn’t turned on private receiving.').waitFor()
  await look(ben, 'pay-contact')
  await press(ben, 'Ask for an address')
  await press(ben, 'Send')

  await press(ann, 'Accept')
  // Her list ends with what came last, so she answers only then.
  await ann.getByRole('button', { name: '@ben I’d like to send you money.' }).waitFor()
  for (const week of [1, 2]) {
    await press(ann, 'Request money')
    await ann.getByLabel('Amount in dollars').fill('12.50')
    await ann.getByLabel('What’s it for?').fill('Dinner')
    await press(ann, 'Make the link')
    const link = await copiedBy(button(ann, 'Copy').last())
    await ann.keyboard.press('Escape')
    await press(ann, /^@ben/)
    await write(ann, `Here it is: ${link}`)
    const asked = ben.getByRole('button', { name: 'Request for $12.50 · Dinner', exact: true })
    await expect.poll(() => asked.count()).toBe(1)
    if (week === 1) await look(ben, 'request-in-conversation')
    await asked.last().click()
    await ben.getByText('@ann sent you this request for “Dinner”.').waitFor()
    await look(ben, 'request-opened')
    await press(ben, 'Review')
    await ben.getByRole('button', { name: 'Pay 12.50 aUSD' }).waitFor()
    // She may have passed on somebody else's.
    const review = ben.getByRole('dialog').last()
    await review.getByText(anns.evmAddress).waitFor()
    expect(await review.getByText('@ann').count()).toBe(0)
    expect(await ben.getByText('You have paid this request').count()).toBe(0)
    await confirmReview(ben, 'Pay 12.50 aUSD')
    await ben.getByText('12.50 aUSD arrived on Monad').waitFor()
    await press(ben, 'Done')
    await ann.goBack()
    await ann.getByRole('button', { name: '@ben Here it is: Request for $12.50 · Dinner' }).waitFor()
  }
  expect(await tokensOf(world, anns.evmAddress, 'AUSD')).toBe(75_000_000n)
  const paid = ben.getByRole('button', { name: 'Request for $12.50 · Dinner · Paid', exact: true })
  await expect.poll(() => paid.count()).toBe(2)
  await look(ben, 'request-paid')
  await paid.last().click()
  await ben.getByText('You have paid this request').waitFor()
})
