import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { press } from './press.ts'
import { type HomeOptions, visitHome } from './visitHome.ts'
import { reopen } from './withSettings.ts'

const person: HomeOptions = {
  with: ['mail'],
  holds: ({ evmAddress }) => [
    ['monad', evmAddress, '10'],
    ['monad', evmAddress, '5', 'USDC'],
  ],
  settings: { mail: { pollSeconds: 3 } },
}
const bubbles = (page: Page) => page.locator('.z-bubble > p').allInnerTexts()

async function write(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Message', exact: true }).fill(text)
  await press(page, 'Send')
}

async function setUpMessages(page: Page, handle: string) {
  await press(page, 'Add 0.2 MON')
  await page.getByText('It holds 0.2 MON').waitFor()
  await photograph(page, `mail-funding-${handle}`)
  await press(page, 'Publish my keys')
  await page.getByRole('textbox', { name: 'Pick a handle' }).fill(handle.toUpperCase())
  await page.getByRole('checkbox', { name: /^Friends can pay me/ }).uncheck()
  await press(page, 'Claim this handle')
  await page.getByText('No conversations yet.').waitFor()
  await page.getByText(`@${handle}`).waitFor()
}

test('two people set up messages and write to each other, through a dead node and a reload', async () => {
  const first = await visitHome(person)
  const { page: ann, world } = first
  const { page: bob } = await visitHome({ ...person, beside: first })
  for (const page of [ann, bob]) await press(page, 'Friends')
  await press(bob, 'Set up messages')
  await bob.getByText('It holds 0 MON').waitFor()
  await photograph(ann, 'mail-intro')
  const revive = world.fault('monad', { on: 'eth_getBlockByNumber', garbage: true, times: 999 })
  await press(ann, 'Set up messages')
  await ann.getByRole('button', { name: 'Try again' }).waitFor()
  revive()
  await press(ann, 'Try again')
  await Promise.all([setUpMessages(ann, 'ann'), setUpMessages(bob, 'bob')])

  await press(ann, 'New message')
  const to = ann.getByRole('textbox', { name: 'To' })
  await to.fill('@nobody')
  await to.press('Enter')
  await ann.getByText('No one holds @nobody.').waitFor()
  await to.fill('@bob')
  await to.press('Enter')
  const hello =
    'Hello Bob! I have two tickets for Saturday, row F, and nobody to go with. Would you like to come along?'
  await ann.getByRole('textbox', { name: 'Your first message' }).fill(hello)
  await photograph(ann, 'mail-compose')
  await press(ann, 'Start the conversation')
  await write(ann, 'It starts at eight.')
  await expect.poll(() => ann.locator('.z-bubble[data-state=sent]').count()).toBe(2)

  await bob.getByText('wants to write to you').waitFor()
  await photograph(bob, 'mail-request')
  await press(bob, 'Accept')
  await bob
    .getByRole('button', { name: /^@ann/ })
    .getByRole('img', { name: /^2 unread/ })
    .waitFor()
  await photograph(bob, 'mail-list')
  await press(bob, /^@ann/)
  await expect.poll(() => bubbles(bob)).toEqual([hello, 'It starts at eight.'])

  // His answer takes the first ratchet step: without it Ann could read nothing more.
  const mend = world.fault('monad', {
    on: 'eth_estimateGas',
    refuse: { code: 3, message: 'execution reverted' },
    times: 999,
  })
  await write(bob, 'Gladly!')
  await bob.getByText('Not sent yet').waitFor()
  await photograph(bob, 'mail-failed')
  await reopen(bob)
  mend()
  await press(bob, 'Friends')
  await press(bob, /^@ann/)
  await write(bob, 'See you there')
  await expect.poll(() => bubbles(ann)).toEqual([hello, 'It starts at eight.', 'Gladly!', 'See you there'])
  await look(ann, 'mail-thread')

  await press(ann, 'Send money')
  await ann.getByText('@bob hasn’t turned on private receiving.').waitFor()
  await ann.keyboard.press('Escape')
  await write(ann, 'A long text. '.repeat(200))
  await ann.getByText(/goes out in \d+ parts and costs about/).waitFor()
  await photograph(ann, 'mail-long')
  await press(ann, 'Cancel')

  for (const page of [ann, bob]) await press(page, 'Verify')
  const numberOn = (page: Page) => page.getByText(/^(\d{5} ){11}\d{5}$/).innerText()
  expect(await numberOn(ann)).toBe(await numberOn(bob))
  await photograph(ann, 'mail-verify')
  await press(ann, 'The numbers match')
  await ann.getByRole('button', { name: 'Verified in person' }).waitFor()

  await ann.goBack()
  await press(ann, 'Pay someone')
  await ann.getByRole('textbox', { name: 'Name or address' }).fill('@bob')
  await press(ann, 'Next')
  await ann.getByText('@bob hasn’t shared an address for payments.').waitFor()
  await ann.keyboard.press('Escape')
  await ann.getByRole('dialog').waitFor({ state: 'detached' })

  await press(ann, 'Your messaging identity')
  await ann.getByRole('img', { name: 'Your contact card as a QR code' }).waitFor()
  await look(ann, 'mail-identity')
  await press(ann, 'Change to new keys')
  await ann
    .getByRole('dialog', { name: 'Change to new keys?' })
    .getByRole('button', { name: 'Change to new keys' })
    .click()
  await ann.getByRole('button', { name: 'Set up messages' }).waitFor()
  // Conversations go on, also with keys that nobody has paid for yet.
  await press(ann, /^@bob/)
  await expect.poll(() => bubbles(ann)).toContain('Gladly!')
})
