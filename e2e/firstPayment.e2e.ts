import { createPublicClient, http } from 'viem'
import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { walkToNewWallet } from './newWallet.ts'
import { openHolding, ownAddress } from './simpleHome.ts'
import { visit } from './visit.ts'
import { reopen } from './withSettings.ts'

const FRIEND = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

test('someone makes a wallet, gets money, and pays a friend', async () => {
  const { page, world, origin } = await visit({ motion: true })
  await walkToNewWallet(page)

  await world.fund('monad', await ownAddress(page), '5')

  await reopen(page)
  await openHolding(page, 'Monad MON')
  await page.getByText('5 MON', { exact: true }).waitFor()

  await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click()
  await page.getByLabel('To', { exact: true }).fill(FRIEND)
  await page.getByLabel('Amount in MON').fill('1.5')
  await page.getByRole('button', { name: 'Review' }).click()
  await page.getByText(FRIEND).waitFor()
  await confirmReview(page, 'Send 1.5 MON')
  await page.getByText('1.5 MON reached').waitFor()
  await page.getByRole('button', { name: 'Done' }).click()
  await openHolding(page, 'Monad MON')
  await page.getByText(/^3\.49\d* MON$/).waitFor()

  const monad = createPublicClient({ transport: http(`${origin}/rpc/monad`) })
  expect(await monad.getBalance({ address: FRIEND })).toBe(1_500_000_000_000_000_000n)
})
