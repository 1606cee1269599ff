import { parseUnits } from 'viem'
import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

test('a NEAR name is paid once, though the answer to the broadcast is lost', async () => {
  const { page, world } = await visitHome({
    with: ['near'],
    holds: ({ evmAddress, nearAddress }) => [
      ['monad', evmAddress, '30', 'USDC'],
      ['near', nearAddress, '5'],
      ['near', 'mira.near', '1'],
    ],
  })

  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await page.getByRole('textbox', { name: 'Name or address' }).fill('mirra.near')
  await page.getByText('you’ll pay it in NEAR').waitFor()
  await page.getByRole('button', { name: 'Next' }).click()

  await page.getByText('Balance 4.99818').waitFor()
  await page.getByLabel('Amount in NEAR').fill('1,5')
  await page.getByRole('button', { name: 'Review' }).click()
  await page.getByText('That named account does not exist on NEAR.').waitFor()
  await photograph(page, 'near-form')
  await page.getByLabel('To', { exact: true }).fill('Mira.near')
  await page.getByRole('button', { name: 'Review' }).click()
  await page.getByText('0.00045 NEAR').waitFor()
  await photograph(page, 'near-review')

  world.fault('near', { on: 'broadcast_tx_commit', acceptThenDrop: true })
  await confirmReview(page, 'Send 1.5 NEAR')
  await page.getByText('Sent 1.5 NEAR').waitFor()
  await photograph(page, 'near-sent')
  expect(world.feature('near').balance('mira.near')).toBe(parseUnits('2.5', 24))
})

test('a token on NEAR is sent from its row, with what a first payment needs', async () => {
  const { page, world } = await visitHome({
    with: ['near'],
    settings: POWER,
    holds: ({ nearAddress }) => [
      ['near', nearAddress, '1'],
      ['near', nearAddress, '40', 'USDT'],
      ['near', 'mira.near', '1'],
    ],
  })
  const reviewAll = async (row: RegExp, to: string) => {
    await page.getByRole('button', { name: row }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click()
    await page.getByLabel('To', { exact: true }).fill(to)
    await page.getByRole('button', { name: 'Max' }).click()
    await page.getByRole('button', { name: 'Review' }).click()
  }

  await reviewAll(/Tether USD/, 'mira.near')
  await page.getByText('0.00125 NEAR to register').waitFor()
  await photograph(page, 'near-token-review')
  await confirmReview(page, 'Send 40 USDT')
  await page.getByRole('button', { name: 'Done' }).click()
  expect(world.feature('near').tokens.get('usdt.tether-token.near')?.balance('mira.near')).toBe(40_000_000n)
})
