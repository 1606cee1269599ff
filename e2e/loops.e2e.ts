import type { Page } from 'playwright-core'
import { type Hex, isAddressEqual, parseTransaction, zeroAddress } from 'viem'
import { expect, test } from 'vitest'

import { LOOP_CONTRACTS, LOOP_ROUTERS } from '#config/deployment/loops.ts'
import { FAULTS } from '#world/faults.ts'
import type { World } from '#world/world.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { refreshUntil } from './refreshUntil.ts'
import { visitHome } from './visitHome.ts'

const NEVERLAND = LOOP_CONTRACTS.NEVERLAND_POOL.slice(2).toLowerCase()

test('a Morpho loop is refused when too thin, opens once though an answer is lost, and closes', async () => {
  const { page, world } = await visitHome({
    with: ['loopsMorpho'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '20'],
      ['monad', evmAddress, '2000', 'USDC'],
    ],
    before: ({ world }) => world.price('USDC', 1),
  })
  const press = (name: string | RegExp) =>
    page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
  await page.getByRole('button', { name: 'Loops' }).click()
  await page.getByText('No market is worth it').waitFor()
  await page.getByRole('radio', { name: 'Dollar loop' }).check()
  const amount = page.getByRole('textbox', { name: 'Amount' })
  // What the market takes, and not the MON that the account has, too.
  await expect.poll(() => amount.inputValue()).toBe('2000')
  await page.getByText('Balance 2,000').waitFor()
  await look(page, 'loops-amount')
  await amount.fill('1000')
  await press(/^Max /)
  await press('Review this loop')
  await page.getByText('too close to liquidation').waitFor()

  await press(/^Suggested/)
  await press('Review this loop')
  await page.getByText('4 transactions, one after the other.').waitFor()
  await look(page, 'loops-plan')
  world.fault('monad', { ...FAULTS.sentThenDropped, times: 3 })
  await confirmReview(page, 'Confirm')
  await page.getByText('Your loop is open.').waitFor()

  const position = page.getByRole('article', { name: 'yUSD · Morpho' })
  await position.getByText('Health 1.12').waitFor()
  await expect.poll(() => position.innerText()).toMatch(/Worth\s+997\.\d+ USDC/)
  await page.getByRole('tab', { name: 'Rates' }).click()
  await page.getByText('USDC borrow rate').waitFor()
  await press('Close to USDC')
  await position.getByText(/^96\d\.\d\d USDC$/).waitFor()
  await look(page, 'loops-position')
  // From now on nobody can tell what stands at Neverland.
  await page.route('**', async (route) => {
    const isNeverland = route.request().postData()?.toLowerCase().includes(NEVERLAND)
    await (isNeverland ? route.fulfill({ status: 503 }) : route.fallback())
  })
  await confirmReview(page, 'Confirm')
  await page.getByText('Your loop is closed.').waitFor()
  await page.getByText('Your loops can’t be read right now.').waitFor()
  expect(await page.getByText('Your loop is open.').count()).toBe(0)
})

test('an Euler loop without an end in sight drops its plan; after a reload it is booked, tidied and closed', async () => {
  const { page, world } = await visitHome({
    with: ['loopsEuler'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '20'],
      ['monad', evmAddress, '2000', 'WMON'],
    ],
    before: async ({ page, world }) => {
      world.price('MON', 0.04)
      await page.clock.install()
    },
  })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await page.getByRole('button', { name: 'Loops' }).click()
  await button('Review this loop').click()
  const isStalled = await stallAtRouter(page, world)
  await page.getByText('4 transactions, one after the other.').waitFor()
  await confirmReview(page, 'Confirm')
  await expect.poll(isStalled).toBe(true)
  await refreshUntil(page, page.getByText(/It’s waiting for the network|It may have gone through/), 65_000)
  await button('Confirm').waitFor({ state: 'detached' })
  await expect.poll(() => button('Review this loop').isDisabled()).toBe(true)

  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await page.reload()
  const mend = world.fault('monad', { on: 'eth_call', status: 503, times: Infinity })
  await unlock(page)
  await page.getByRole('button', { name: 'Loops' }).click()
  await page.getByText('An earlier opening or closing may still go through.').waitFor()
  const unread = page.getByRole('alert').filter({ hasText: 'Your loops can’t be read' })
  await unread.waitFor()
  mend()
  await unread.getByRole('button', { name: 'Try again' }).click()
  await unread.waitFor({ state: 'detached' })
  await world.mining('monad', true)
  const position = page.getByRole('article', { name: 'aprMON · Euler' })
  await position.getByText('Profit is after the opening fee').waitFor()
  await button('Revoke the permission').waitFor()
  await look(page, 'loops-leftover')
  await button('Revoke the permission').click()
  await page.getByText('A loop router still has a permission').waitFor({ state: 'detached' })

  // The first action after a transaction that landed unseen is refused, whatever it is.
  await button('Close to WMON').click()
  await confirmReview(page, 'Confirm')
  await position.getByText('Your last transaction went through').waitFor()
  await button('Close to WMON').click()
  await confirmReview(page, 'Confirm')
  await position.waitFor({ state: 'detached' })
})

/** Stops the chain just before the call to Euler's router reaches it. */
async function stallAtRouter(page: Page, world: World): Promise<() => boolean> {
  let isStalled = false
  await page.route('**', async (route) => {
    const raw = /eth_sendRawTransaction.*?(0x[\da-f]{100,})/.exec(route.request().postData() ?? '')?.[1]
    const to = raw && parseTransaction(raw as Hex).to
    if (isAddressEqual(to || zeroAddress, LOOP_ROUTERS.euler as Hex) && !isStalled) {
      await world.mining('monad', false)
      isStalled = true
    }
    await route.fallback()
  })
  return () => isStalled
}

test('two loops on Neverland share one loan, and both close', async () => {
  const { page } = await visitHome({
    with: ['loopsNeverland'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '3000']],
    before: ({ world }) => world.price('MON', 0.04),
  })
  const dialog = page.getByRole('dialog')
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click()
  await page.getByRole('button', { name: 'Loops' }).click()
  const amount = dialog.getByRole('textbox')
  await expect.poll(() => amount.inputValue()).toMatch(/^299\d/)
  await amount.fill('1000')
  for (const coin of ['shMON', 'gMON']) {
    const markets = dialog.getByRole('radiogroup', { name: 'Market' })
    await markets.getByRole('radio', { name: new RegExp(coin) }).check()
    await press('Review this loop')
    await page.getByText('Lets the router borrow exactly this amount for you.').waitFor()
    // What closing it at once would cost.
    await page.getByText(/^9\d\d\.\d+ MON \(−\d\.\d+%\)$/).waitFor()
    await look(page, `loops-neverland-${coin}`)
    // A plan is for the amount that stands beside it.
    await amount.fill('50')
    await dialog.getByRole('button', { name: 'Confirm', exact: true }).waitFor({ state: 'detached' })
    await amount.fill('1000')
    await confirmReview(page, 'Confirm')
    await page.getByRole('article', { name: `${coin} · Neverland` }).waitFor()
  }
  await page.getByText('Your loops on Neverland share one loan').first().waitFor()
  await look(page, 'loops-shared')
  for (const coin of ['shMON', 'gMON']) {
    const position = page.getByRole('article', { name: `${coin} · Neverland` })
    await expect.poll(() => position.innerText()).toMatch(/Worth\s+99\d/)
    await position.getByRole('button', { name: 'Close to MON' }).click()
    await confirmReview(page, 'Confirm')
    await position.waitFor({ state: 'detached' })
  }
})
