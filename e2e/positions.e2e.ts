import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAUCET } from '#world/evm/places.ts'
import { FAULTS } from '#world/faults.ts'
import { monadToken } from '#world/lending/priceBoard.ts'
import { MARKETS } from '#world/pendle/markets.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { openAgent } from './openAgent.ts'
import { photograph } from './photograph.ts'
import { press } from './press.ts'
import { openFeature } from './simpleHome.ts'
import { type Home, POWER, visitHome } from './visitHome.ts'

test('each venue shows when it answers, and one that is down says so until it is back', async () => {
  const home = await visitHome({
    with: [
      'aave',
      'morphoVaults',
      'euler',
      'curvance',
      'hyperliquid',
      'kuru',
      'kuruLegacy',
      'earn',
      'pendle',
      'loopsMorpho',
    ],
    holds: ({ evmAddress }) => [['monad', evmAddress, '300', 'USDC']],
    before: ({ world }) => {
      world.price('USDC', 1)
      world.price('ETH', 3_000)
    },
  })
  const { page, world } = home
  await supplyDollars(home)
  goLong(home)
  await holdPrincipal(home)
  const mend = world.fault('hyperliquid', { ...FAULTS.busy, times: Infinity })

  await openFeature(page, 'Positions')
  const perps = page.locator('section').filter({ hasText: 'Perpetuals · Hyperliquid' })
  await perps.getByText('Hyperliquid couldn’t be read.').waitFor()
  await see(page, '$1,000.00')
  await see(page, 'a year on Aave')
  await see(page, 'No orders and no balance.')
  await perps.getByText('No open positions').waitFor({ state: 'detached' })
  await photograph(page, 'positions-outage')

  mend()
  await perps.getByRole('button', { name: 'Try again' }).click()
  await perps.getByText(/^ETH · Long \d+×$/).waitFor()
  await perps.getByText(/^1 position · \$[\d.]+ margin/).waitFor()
  await perps.getByText(/^Liquidation at \$/).waitFor()
  await page.getByRole('button', { name: /^Pendle 51\.5 PT-AUSD \$[\d.]+$/ }).waitFor()
  await look(page, 'positions')
  await perps.getByRole('button', { name: 'Manage' }).click()
  await page.getByRole('button', { name: 'Open Hyperliquid' }).waitFor()
})

test('the agent’s proposals open their screens, filled in', async () => {
  const { page, world } = await visitHome({
    with: ['models', 'staking', 'earn'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '500'],
      ['monad', evmAddress, '300', 'USDC'],
    ],
    settings: POWER,
  })
  const propose = async (question: string, call: object, button: string) => {
    world.feature('models').answerWith(() => JSON.stringify(call))
    await openAgent(page)
    await page.getByRole('textbox', { name: 'Ask the agent' }).fill(question)
    await page.keyboard.press('Enter')
    await confirmReview(page, button)
  }
  const closesWith = async (field: string, amount: string) => {
    await expect.poll(() => page.getByRole('textbox', { name: field }).inputValue()).toBe(amount)
    await press(page, 'Close')
  }

  await propose('Stake 12 MON', { tool: 'stake', asset: 'MON', amount: '12' }, 'Review the stake')
  await press(page, /MON → aprMON/)
  await closesWith('MON to stake', '12')
  await propose('Unstake 3 gMON', { tool: 'unstake', asset: 'gMON', amount: '3' }, 'Open unstaking')
  await closesWith('gMON to unstake', '3')
  await propose('Earn on 75 USDC', { tool: 'earn', amount: '75' }, 'Review the deposit')
  await closesWith('USDC to deposit', '75')
})

async function supplyDollars({ world, account }: Home): Promise<void> {
  const monad = await world.evm('monad')
  const { pool } = world.feature('aave')()
  const [usdc, amount] = [monadToken('USDC').address, 1_000_000_000n]
  await monad.write('Token', usdc, 'mint', [FAUCET, amount])
  await monad.write('Token', usdc, 'approve', [pool.address, amount])
  await pool.write('supply', [usdc, amount, account.evmAddress, 0])
}

async function holdPrincipal({ world, account }: Home): Promise<void> {
  const monad = await world.evm('monad')
  const pt = MARKETS.find(({ symbol }) => symbol === 'AUSD')?.pt
  if (pt) await monad.write('Token', pt, 'mint', [account.evmAddress, 51_500_000n])
}

function goLong({ world, account: { evmAddress } }: Home): void {
  const venue = world.feature('hyperliquid')
  const order = { id: 1, isBuy: true, size: 0.1, limit: Infinity, reduceOnly: false, atMs: 0 }
  venue.credit(evmAddress, 200)
  for (const market of venue.markets)
    if (market.coin === 'ETH') venue.account(evmAddress).take({ ...order, market })
}

const see = (page: Page, text: string) => page.getByText(text).first().waitFor()
