import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { passTime } from './passTime.ts'
import { POWER, visitHome } from './visitHome.ts'

test('SOL moves from its vault to the NEAR account, which has just got its post-quantum key, though answers are lost', async () => {
  const { page, world, account } = await visitHome({
    with: ['pqAccounts', 'nearDefi', 'intents'],
    settings: { ...POWER, pqAccountEnabled: true },
    holds: ({ nearAddress, solanaAddress }) => [
      ['near', nearAddress, '5'],
      ['solana', solanaAddress, '3'],
    ],
    before: ({ page: opening }) => opening.clock.install(),
  })
  const dialog = page.getByRole('dialog').last()
  const press = (name: string | RegExp) => dialog.getByRole('button', { name }).click()
  const { near } = world.feature('nearDefi')

  await page.getByRole('button', { name: 'Settings', exact: true }).first().click()
  await page.getByRole('button', { name: /Solana vault/ }).click()
  await page.getByText('Your vault’s address').waitFor()
  await look(page, 'vault-empty')
  await press('Add SOL from your main account')
  await page.getByLabel('Amount in SOL').fill('2')
  await press('Review')
  await page.getByText('My post-quantum account').waitFor()
  await confirmReview(page, 'Send 2 SOL')
  await press('Done')

  await page.getByRole('button', { name: /Move between networks/ }).click()
  await press(/^You receive/)
  await press(/^NEAR/)
  await page.getByText('still accepts its classic key').waitFor()
  await look(page, 'transfer-blocked')
  await press('Change its keys')
  await press('Use the post-quantum key')
  await page.getByLabel('I understand').check()
  world.fault('near', { on: 'broadcast_tx_commit', acceptThenDrop: true })
  await confirmReview(page, 'Change the keys')
  await page.getByText('Only your post-quantum key counts now').waitFor()
  await press('Done')
  await look(page, 'near-keys')
  const held = Object.keys(near.keys(account.nearAddress))
  expect(held).toEqual([expect.stringMatching(/^ml-dsa-65-hash:/)])
  await press('Close')

  await page.getByRole('button', { name: /Move between networks/ }).click()
  await press(/^Send from/)
  await press(/^SOL/)
  await press(/^You receive/)
  await press(/^NEAR/)
  await page.getByLabel('You send').fill('1,5')
  await page.getByText('You get at least').waitFor()
  await page.getByLabel(/^I know that NEAR Intents/).check()
  await look(page, 'transfer-form')
  world.fault('solana', { ...FAULTS.sentThenDropped, times: 20 })
  await confirmReview(page, 'Send 1.5 SOL')
  const { orders } = world.feature('intents')
  await expect.poll(() => orders[0]?.deposited).toBe(1_500_000_000n)
  await world.advance(20_000)
  await passTime(page, 'Swapped and delivered')
  await look(page, 'transfer-delivered')
  expect(orders).toMatchObject([
    { deposited: 1_500_000_000n, recipient: account.nearAddress, status: 'SUCCESS' },
  ])
})
