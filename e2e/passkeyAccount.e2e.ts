import type { Page } from 'playwright-core'
import { parseEther, parseUnits } from 'viem'
import { expect, test } from 'vitest'

import { PASSKEY_ACCOUNTS } from '#world/passkeyAccount/places.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { press } from './press.ts'
import { removeWallet } from './removeWallet.ts'
import { openSettings } from './simpleHome.ts'
import { tokensOf } from './tokensOf.ts'
import { visitHome } from './visitHome.ts'

const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const AUSD = '0x00000000eFE302BEAA2b3e6e1b18d08D69a9012a'

const section = (page: Page) =>
  page
    .locator('section')
    .filter({ has: page.getByRole('heading', { name: 'Passkey account' }) })
    .last()

async function turnOn(page: Page): Promise<void> {
  await openSettings(page)
  await section(page).scrollIntoViewIfNeeded()
  await photograph(page, 'passkey-off')
  await section(page).getByRole('button', { name: 'Turn on' }).click()
  await section(page).getByRole('button', { name: 'Revoke' }).waitFor()
}

test('a passkey account pays without MON, once, although the relay is silent at first', async () => {
  const { page, world } = await visitHome({
    with: ['passkeyAccount'],
    passkey: true,
    holds: ({ evmAddress }) => [['monad', evmAddress, '100', 'AUSD']],
  })
  await turnOn(page)
  await press(page, 'Revoke')
  await page.getByText('This is the account’s last passkey').scrollIntoViewIfNeeded()
  await photograph(page, 'passkey-on')
  await press(page, 'Cancel')
  await press(page, 'Add a device')
  await section(page).getByRole('button', { name: 'Revoke' }).nth(1).waitFor()
  await page.keyboard.press('Escape')

  await press(page, 'Home')
  await press(page, 'Send')
  await page.getByLabel('Name or address').fill(MIRA)
  for (const button of ['Next', '$20', 'Next', 'Review and sign']) await press(page, button)
  await page.getByText('Paid by ZELVAR').waitFor()
  await expect.poll(() => page.getByRole('radio', { name: /^Passkey/ }).isChecked()).toBe(true)
  await photograph(page, 'passkey-review')
  const isBack = world.fault('monad-sponsor', { on: '/passkey', status: 504, times: Infinity })
  await confirmReview(page, 'Send 20 AUSD')
  await page.getByText('It hasn’t gone through yet').waitFor()
  isBack()
  await press(page, 'Done')
  expect(await tokensOf(world, MIRA, AUSD)).toBe(parseUnits('20', 6))
})

test('with the wallet gone, the passkey alone gets out on /recover all that Monad lets go', async () => {
  const { page, world, account, origin } = await visitHome({
    with: ['passkeyAccount'],
    passkey: true,
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '100', 'AUSD'],
      ['monad', evmAddress, '13.25'],
    ],
  })
  await turnOn(page)
  await page.keyboard.press('Escape')
  await removeWallet(page)
  await page.getByRole('button', { name: 'Sign in with a passkey' }).waitFor()
  await page.goto(`${origin}/smart-account/`)
  await page.getByRole('heading', { name: 'What a passkey account is' }).waitFor()
  await look(page, 'smart-account')
  await page.getByRole('link', { name: 'the recovery page' }).click()

  const lookUp = async (address: string) => {
    await page.getByLabel('The account’s address').fill(address)
    await press(page, 'Look it up')
  }
  const send = () => press(page, 'Approve with passkey and send')
  await lookUp(MIRA)
  await page.getByText('That address is not a ZELVAR passkey account.').waitFor()
  await lookUp(account.evmAddress)
  const typed = page.getByLabel('The account’s address')
  await typed.fill(MIRA)
  await page.getByLabel('Send to').waitFor({ state: 'detached' })
  await typed.fill(account.evmAddress)
  await page.getByLabel('Send to').fill(MIRA)
  await page.getByLabel('Amount in MON').fill('13.250000000000000001')
  await send()
  await page.getByText('The account doesn’t hold that much.').waitFor()
  await press(page, 'Max')
  await send()
  await page.getByText('It has arrived.').waitFor()

  await page.getByLabel('Another coin').fill(AUSD)
  await page.getByLabel('Amount in AUSD').waitFor()
  await press(page, 'Max')
  await look(page, 'recover')
  await send()
  await page.getByText('Balance 0', { exact: true }).waitFor()
  await photograph(page, 'recover-sent')
  expect(await tokensOf(world, MIRA, AUSD)).toBe(parseUnits('100', 6))
  const mon = await (await world.evm('monad')).ask<string>('eth_getBalance', [MIRA, 'latest'])
  expect(BigInt(mon)).toBe(parseEther('3.25'))
})

test('an account of version 1 moves to version 2 by itself', async () => {
  const designator = (version: 1 | 2) => `0xef0100${PASSKEY_ACCOUNTS[version].slice(2).toLowerCase()}`
  const { world, account } = await visitHome({
    with: ['passkeyAccount'],
    before: async (home) =>
      (await home.world.evm('monad')).ask('anvil_setCode', [home.account.evmAddress, designator(1)]),
  })
  const monad = await world.evm('monad')
  await expect.poll(() => monad.ask('eth_getCode', [account.evmAddress, 'latest'])).toBe(designator(2))
})
