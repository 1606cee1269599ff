import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { passTime } from './passTime.ts'
import { press } from './press.ts'
import { openFeature } from './simpleHome.ts'
import { storedReceipts } from './storedReceipts.ts'
import { visitHome } from './visitHome.ts'

test('Hyperliquid: deposit, a position with a stop, an outage, close, and a withdrawal whose answer is lost', async () => {
  const { page, world, account } = await visitHome({
    with: ['hyperliquid'],
    holds: ({ evmAddress }) => [
      ['arbitrum', evmAddress, '0.01'],
      ['arbitrum', evmAddress, '250.009', 'USDC'],
    ],
    before: (visit) => visit.page.clock.install(),
  })
  world.price('NVDA', 200)
  await openFeature(page, 'Perpetuals')
  await page.getByLabel(/^I understand/).check()
  await look(page, 'perps-gate')
  await press(page, 'Open Hyperliquid')
  await press(page, 'Add money')
  // At home, under the panel, the same sum may stand.
  await page.getByRole('tabpanel').getByText('$250.00', { exact: true }).waitFor()
  await page.getByRole('group', { name: 'USDC to deposit' }).getByRole('button', { name: 'Max' }).click()
  await page.getByText('$249.00').waitFor()
  await look(page, 'perps-money')
  await press(page.getByRole('tabpanel'), 'Deposit')
  // Emptied once the money has left.
  await expect.poll(() => page.getByRole('textbox', { name: 'USDC to deposit' }).inputValue()).toBe('')
  await world.advance(1000)
  await passTime(page, 'Money · $249.00')
  await press(page, 'Use one balance')

  await page.getByRole('tab', { name: 'Trade' }).click()
  await page.getByLabel('Margin, USDC').fill('100,5')
  await page.getByLabel('Stop-loss, USD').fill('120')
  await page.getByText('between the price and liquidation').waitFor()
  await page.getByLabel('Stop-loss, USD').fill('190')
  await look(page, 'perps-ticket')
  await confirmReview(page, 'Long NVDA, 3×')
  await page.getByRole('tab', { name: 'Positions 1' }).click()
  await page.getByRole('article', { name: 'NVDA, Long' }).getByText('1.507 · $301.40').waitFor()
  await page.getByText('Stop Market · closes').waitFor()

  const mend = world.fault('hyperliquid', { ...FAULTS.busy, times: Infinity })
  await passTime(page, 'No answer since')
  await page.getByRole('article', { name: 'NVDA, Long' }).waitFor()
  await look(page, 'perps-stale')
  mend()
  await press(page, 'Close position')
  // Under the pointer it keeps its place, and another press closes nothing.
  await page.locator('[inert]').getByText('NVDA').first().waitFor()
  await page.mouse.move(0, 0)
  await page.getByText('No open positions').waitFor()

  await page.getByRole('tab', { name: /^Money/ }).click()
  await page.getByRole('textbox', { name: 'USDC to withdraw' }).fill('100')
  world.fault('hyperliquid', { on: '/exchange', acceptThenDrop: true })
  await press(page.getByRole('tabpanel'), 'Withdraw')
  await page.getByText('It may have gone through').waitFor()
  await page.reload()
  await unlock(page)
  await openFeature(page, 'Perpetuals')
  await page.getByText(/^Your withdrawal of \$100.00/).waitFor()
  await world.advance(1000)
  await page.getByRole('tab', { name: 'Money · $148.70' }).click()
  await look(page, 'perps-unanswered')
  await press(page, 'I’ve looked')
  await page.getByRole('group', { name: 'USDC to withdraw' }).getByRole('button', { name: 'Max' }).click()
  await press(page.getByRole('tabpanel'), 'Withdraw')
  await expect.poll(() => page.getByRole('textbox', { name: 'USDC to withdraw' }).inputValue()).toBe('')
  expect(world.feature('hyperliquid').account(account.evmAddress).cash).toBeLessThan(0.01)
})

test('HelloTrade: a proposal, an invite, a deposit, a refused stop, a dropped line, and close', async () => {
  const { page, world } = await visitHome({
    with: ['helloTrade', 'models'],
    settings: { perpsAcknowledged: true },
    holds: ({ evmAddress }) => [['monad', evmAddress, '80', 'USDC']],
  })
  const venue = world.feature('helloTrade')
  world.price('TSLA', 400)
  await press(page, 'Ask')
  await page.getByLabel('API key').fill('key')
  await press(page, 'Use the cloud model')
  await page.getByRole('dialog').getByRole('textbox').fill('Short TSLA 4x with 50 on HelloTrade')
  await page.keyboard.press('Enter')
  await confirmReview(page, 'Review on HelloTrade')
  await page.getByLabel('Invite code').fill('hello42')
  await look(page, 'hello-invite')
  await press(page, 'Use the code')
  await page.getByText('11 markets on Monad · live').waitFor()
  await page.getByRole('tab', { name: /^Money/ }).click()
  await page.getByRole('textbox', { name: 'USDC to deposit' }).fill('80')
  await press(page.getByRole('tabpanel'), 'Deposit')
  await page.getByRole('tab', { name: 'Money · $80.00' }).waitFor()

  await page.getByRole('tab', { name: 'Trade' }).click()
  await page.getByLabel('Stop-loss, USD').fill('420')
  venue.refusesTriggers = true
  await confirmReview(page, 'Short TSLA, 4×')
  await page.getByRole('dialog').getByText('Your TSLA order stands without its stop-loss').waitFor()
  await look(page, 'hello-ticket')

  const dropped = [...venue.wires.keys()]
  venue.dropSockets()
  await expect
    .poll(() => [...venue.wires].some(([wire, owner]) => owner && !dropped.includes(wire)))
    .toBe(true)
  await page.getByRole('tab', { name: 'Positions 1' }).click()
  await press(page, 'Close position')
  await page.locator('[inert]').getByText('TSLA').first().waitFor()
  await page.mouse.move(0, 0)
  await page.getByText('No open positions').waitFor()
  await press(page, 'Close')
  await expect.poll(() => venue.wires.size).toBe(0)
  await expect
    .poll(() => storedReceipts(page))
    .toMatchObject([{ decision: { status: 'approved' }, execution: { chainId: 'hellotrade' } }])
})
