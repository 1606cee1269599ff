/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { formatEther } from 'viem'
import { expect, test } from 'vitest'

import { pricedAt } from '#world/market/pricedAt.ts'
import type { World } from '#world/world.ts'

import { armVault, VAULT_ENABLED, vaultOf } from './armVault.ts'
import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { photograph } from './photograph.ts'
import { press } from './press.ts'
import { rewrite } from './rewrite.ts'
import { openFeature } from './simpleHome.ts'
import { storedReceipts } from './storedReceipts.ts'
import { tokensOf } from './tokensOf.ts'
import { type HomeOptions, POWER, visitHome } from './visitHome.ts'

const PASS_MS = 15_000

async function openTile(page: Page, name: RegExp): Promise<void> {
  await page.getByRole('navigation').getByText('Trade').click()
  await press(page, name)
}

const broadcastsIn = ({ requests }: World): number =>
  requests.filter(({ calls }) => calls.includes('eth_sendRawTransaction')).length

async function openAnew(page: Page, url: string): Promise<void> {
  await page.goto(url)
  await unlock(page)
}

/** With 1,000 WMON in an armed vault, at $0.04. */
async function visitWithVault({ with: features = [], settings, holds }: HomeOptions) {
  const home = await visitHome({
    with: ['passkeyAccount', 'routes', ...features],
    settings: { ...POWER, ...VAULT_ENABLED, ...settings },
    holds: (account) => [['monad', account.evmAddress, '20'], ...(holds?.(account) ?? [])],
    before: async (opening) => {
      opening.world.price('MON', 0.04)
      await opening.page.clock.install()
      await opening.world.fund('monad', vaultOf(opening), '20')
      await opening.world.fund('monad', vaultOf(opening), '1000', 'WMON')
    },
  })
  await armVault(home)
  return home
}

async function armStop(page: Page, price: string, share: string): Promise<void> {
  await page.getByLabel('Trigger price').fill(price)
  await press(page, share)
  await press(page, 'Arm the rule')
}

/** For the WMON in the vault. */
async function armVaultStop(page: Page, price: string, share: string): Promise<void> {
  await press(page, 'New rule')
  await press(page, 'Agent vault')
  await press(page, /^Coin.*Pick/)
  await page.getByRole('dialog').last().getByText('WMON').click()
  await armStop(page, price, share)
  await page.getByText('Armed (1)').waitFor()
}

test('a stop sells what the vault holds; one cut off by a reload is found, not repeated', async () => {
  const home = await visitWithVault({ holds: ({ evmAddress }) => [['monad', evmAddress, '800', 'WMON']] })
  const { page, world, origin } = home
  const inVault = async () => formatEther(await tokensOf(world, vaultOf(home), 'WMON'))
  const broadcasts = () => broadcastsIn(world)
  const movePrice = async (usd: number) => {
    world.price('MON', usd)
    await page.clock.fastForward(PASS_MS)
  }
  /** One market names this price, and nobody pays it. */
  let lie: number | undefined
  await rewrite<Parameters<typeof pricedAt>[0]>(home, /\/dexscreener\/tokens\//, (pairs) =>
    lie === undefined ? pairs : pricedAt(pairs, 'WMON', lie),
  )

  await page.locator('.z-holding', { hasText: 'WMON' }).first().click()
  await press(page, 'Protect')
  await page.getByText('800 held').waitFor()
  await press(page, 'Agent vault')
  await page.getByText('1,000 held').waitFor()
  await armStop(page, '5', '50%')
  await page.getByText('A stop must be below the current price (0.04).').waitFor()
  await look(page, 'orders-form')
  await armStop(page, '0,035', '50%')
  await page.getByText('Armed (1)').waitFor()
  await page.getByText('· 1 watched').waitFor()
  lie = 0.02
  const isChecked = async () => {
    // While a pass is under way, it makes none.
    await press(page, 'Check now')
    return page.getByText('Checked 1 rule. Nothing hit.').isVisible()
  }
  await expect.poll(isChecked).toBe(true)
  expect([await inVault(), await page.getByText('Rule hit').count()]).toEqual(['1000', 0])
  lie = undefined
  await movePrice(0.03)
  await page.getByText(/Rule ran — Stop: sell 50% of WMON at 0.035 — 500 WMON → 14\.9\d* USDC/).waitFor()
  expect(await inVault()).toBe('500')

  await armVaultStop(page, '0.025', '25%')
  await world.mining('monad', false)
  const before = broadcasts()
  await movePrice(0.02)
  await expect.poll(broadcasts).toBeGreaterThan(before)
  await openAnew(page, origin)
  await openTile(page, /^Orders/)
  await page.getByRole('dialog').getByText('The trade was sent and may have gone through.').waitFor()
  await look(page, 'orders-unconfirmed')
  await press(page, 'Arm again')
  await world.mining('monad', true)
  await world.mine('monad')
  await press(page, 'Check now')
  await expect.poll(() => page.getByText('Ran', { exact: true }).count()).toBe(2)
  expect(await inVault()).toBe('375')
  // The rules are the person's own, not the agent's.
  expect(await storedReceipts(page)).toEqual([])

  await armVaultStop(page, '0.015', '25%')
  await press(page, 'Close')
  await press(page, 'Wallet')
  const useVault = page.getByRole('switch', { name: 'Trade without a tap' })
  await page.getByText('Manage the vault').click()
  await useVault.click()
  await movePrice(0.01)
  await page.getByText('Rule hit: WMON').waitFor()
  await press(page, 'Show')
  await page.getByText('Its coins are in the agent vault, and autopilot is off.').waitFor()
  await page.getByRole('dialog').getByText('Manage the vault').click()
  await look(page, 'orders-vault-off')
  await useVault.last().click()
  await press(page, 'Arm again')
  await page.clock.fastForward(PASS_MS)
  await expect.poll(inVault).toBe('281.25')
})

test('a locked wallet says that it watches no stop, and the vault sells while a deposit waits for its block', async () => {
  const home = await visitWithVault({
    with: ['hyperliquid'],
    settings: { hyperliquidAcknowledged: true },
    holds: ({ evmAddress }) => [
      ['arbitrum', evmAddress, '0.01'],
      ['arbitrum', evmAddress, '100', 'USDC'],
    ],
  })
  const { page, world, origin } = home
  await openTile(page, /^Orders/)
  await page.getByText('After 30 min without a touch it locks').waitFor()
  await armVaultStop(page, '0.035', 'All')
  await page.goto(origin)
  await page.getByText('watched only while the wallet is open').waitFor()
  await look(page, 'lock-with-rules')
  await unlock(page)

  await openTile(page, /^Perpetuals/)
  await page.getByRole('tab', { name: /^Money/ }).click()
  await page.getByRole('textbox', { name: 'USDC to deposit' }).fill('50')
  await world.mining('arbitrum', false)
  const before = broadcastsIn(world)
  await press(page.getByRole('tabpanel'), 'Deposit')
  await expect.poll(() => broadcastsIn(world)).toBeGreaterThan(before)
  world.price('MON', 0.03)
  for (const _ of [1, 2]) await page.clock.fastForward(PASS_MS)
  await page.getByText(/^Rule ran — Stop: sell all of WMON at 0.035/).waitFor()
  expect(await tokensOf(world, vaultOf(home), 'WMON')).toBe(0n)
  await look(page, 'perps-deposit-waits')
})

test('with autopilot off, two stops that hit together each lead to their trade, which settles them', async () => {
  const { page, world } = await visitHome({
    with: ['routes'],
    settings: POWER,
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '20'],
      ['monad', evmAddress, '800', 'WMON'],
      ['monad', evmAddress, '0.02', 'WETH'],
    ],
    before: async (opening) => {
      opening.world.price('MON', 0.04)
      opening.world.price('ETH', 2000)
      await opening.page.clock.install()
    },
  })
  for (const [coin, price, armed] of [
    ['WMON', '0.035', 'Armed (1)'],
    ['WETH', '1800', 'Armed (2)'],
  ] as const) {
    await page.locator('.z-holding', { hasText: coin }).first().click()
    await press(page, 'Protect')
    await page.getByLabel('Trigger price').fill(price)
    await press(page, '5%')
    await press(page, 'Arm the rule')
    await page.getByText(armed).waitFor()
    await press(page, 'Close')
  }
  world.price('MON', 0.03)
  // Home still takes it for $2,000.
  world.price('ETH', 700)
  await page.clock.fastForward(PASS_MS)
  await page.getByRole('dialog', { name: 'Swap' }).waitFor()
  await page.getByText('Rule hit: WMON').waitFor()
  await page.getByText('Your stop at $1,800 was hit.').waitFor()
  await page.getByRole('button', { name: '5%', exact: true, pressed: true }).waitFor()
  await look(page, 'orders-hit')
  await press(page, 'Get a quote')
  await page.getByRole('button', { name: /^Swap 0/ }).waitFor()
  expect(await page.getByText(/You would lose/).count()).toBe(0)
  await confirmReview(page, /^Swap 0/)
  await page.getByText(/^Swapped/).waitFor()
  await press(page, 'Done')
  await openTile(page, /^Orders/)
  await expect.poll(() => page.getByText('Ran', { exact: true }).count()).toBe(1)
  await look(page, 'orders-needs-you')
  await press(page, 'Open the trade')
  await page.getByRole('button', { name: /^You receive: USDC/ }).waitFor()
  await expect.poll(() => page.getByLabel('You pay', { exact: true }).inputValue()).toBe('800')
  await press(page, 'Close')

  await openTile(page, /^Orders/)
  await press(page, 'New rule')
  await press(page, /^Coin.*Pick/)
  await page.getByRole('dialog').last().getByText('WMON').click()
  await press(page, 'Limit')
  await page.getByLabel('Buy at or below').fill('0.025')
  await page.getByLabel('USDC to spend').fill('5')
  await press(page, 'Arm the rule')
  await page.getByText('Armed (1)').waitFor()
  await press(page, 'Close')
  world.price('MON', 0.024)
  await page.clock.fastForward(PASS_MS)
  await page.getByRole('dialog', { name: 'Buy any coin' }).waitFor()
  world.price('MON', 0.04)
  await press(page, 'Buy WMON')
  await press(page, 'Get a quote')
  await page.getByText('Your rule pays at most $0.025 for one WMON').waitFor()
  await look(page, 'orders-missed-limit')
  await press(page, 'Close')

  await press(page, 'Wallet')
  await page.locator('.z-holding', { hasText: 'WMON' }).first().click()
  await press(page, 'Protect')
  await page.getByLabel('Trigger price').fill('0.035')
  await press(page, 'Arm the rule')
  await page.getByText('Armed (1)').waitFor()
  await press(page, 'Close')
  await press(page, 'Account 1, change')
  await press(page, 'Add an account')
  await page.getByRole('button', { name: 'Account 2, change' }).waitFor({ state: 'attached' })
  await page.keyboard.press('Escape')
  world.price('MON', 0.03)
  await page.clock.fastForward(PASS_MS)
  await page.getByRole('button', { name: /^Account 1 · A rule has hit/ }).click()
  await photograph(page, 'orders-elsewhere')
  await press(page, /^Account 1.*Open$/)
  await page.getByText('Your stop at $0.035 was hit.').waitFor()
})

test('a recurring buy on Base is paid with dollars on Monad, and keeps its sum until it is made', async () => {
  const { page } = await visitHome({
    with: ['routes'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '62', 'USDC'],
      ['monad', evmAddress, '50'],
      ['base', evmAddress, '0.05'],
      ['base', evmAddress, '5', 'USDC'],
    ],
    before: (home) => home.page.clock.install(),
  })
  await openFeature(page, 'Orders')
  await press(page, 'New rule')
  await press(page, /^Coin.*Pick/)
  await page.getByRole('dialog').last().getByText('ETH').click()
  await press(page, 'Recurring buy')
  const payWith = page.getByRole('group', { name: 'Pay with' }).getByRole('button')
  await expect.poll(async () => (await payWith.allInnerTexts()).toSorted()).toEqual(['MON', 'USDC'])
  await page.getByLabel('USDC for each buy').fill('65')
  await page.getByText('A buy takes 65 USDC. The most you have on one network is 62.').waitFor()
  await look(page, 'orders-recurring')
  await page.getByLabel('USDC for each buy').fill('20')
  await expect.poll(() => page.getByText(/^A buy takes/).count()).toBe(0)
  await press(page, 'Arm the rule')
  await page.getByText('Armed (1)').waitFor()
  await page.clock.fastForward(PASS_MS)
  await page.getByText('Your recurring buy for 20 USDC is due.').waitFor()
  await look(page, 'orders-due')
  await press(page, 'Open the trade')
  await page.getByRole('button', { name: /^Pay with: USDC.*Monad/ }).waitFor()
  expect(await page.getByLabel('Amount to spend').inputValue()).toBe('20')
  expect(await page.locator('.z-toast').count()).toBe(0)
  await press(page, 'Get a quote')
  await confirmReview(page, 'Buy for 20 USDC')
  await page.getByText('On its way to Base').waitFor()
  await press(page, 'Done')
  await openFeature(page, 'Orders')
  await page.getByText('DCA: buy ETH with 20 USDC every 1 d (1/10)').waitFor()
})

/** A headless browser has no push service. */
function fakePushService(): void {
  const subscription = { toJSON: () => ({ endpoint: 'https://push.example/1' }) }
  const worker = { update: async () => undefined, pushManager: { getSubscription: async () => subscription } }
  Object.defineProperty(navigator.serviceWorker, 'ready', { value: Promise.resolve(worker) })
  Notification.requestPermission = async () => 'granted'
}

test('an alert is set after a refused subscription, and its push opens the sale', async () => {
  const { page, world, origin } = await visitHome({
    with: ['watch'],
    settings: POWER,
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '250', 'USDC'],
      ['monad', evmAddress, '900', 'WMON'],
    ],
    before: (home) => home.page.addInitScript(fakePushService),
  })
  await openTile(page, /^Price alerts/)
  await page.getByText('Take profit').click()
  await press(page, /Pick a coin you hold/)
  await page.getByRole('dialog').last().getByText('WMON').click()
  await page.getByLabel('Sell at or above').fill('0,2')
  await page.getByLabel('Amount to sell').fill('400')
  world.fault('watch', { on: 'subscribe', status: 503 })
  await press(page, 'Turn on alerts and set it')
  await page.getByText('Alert registration failed (503)').waitFor()
  await press(page, 'Turn on alerts and set it')
  await page.getByText('Waiting for ≥ $0.2').waitFor()
  await look(page, 'alerts')
  await page.getByRole('tab', { name: 'Launch radar' }).click()
  await look(page, 'alerts-radar')

  await press(page, 'Close')
  await openTile(page, /^Terminal/)
  await page.getByRole('table').locator('tbody b').first().click()
  await press(page, '−30%')
  await page.getByText(/falls to -30%/).scrollIntoViewIfNeeded()
  await photograph(page, 'alerts-market')

  await openAnew(page, origin)
  await press(page, 'Account 1, change')
  await press(page, 'Add an account')
  await page.getByRole('button', { name: 'Account 2, change' }).waitFor({ state: 'attached' })

  world.price('MON', 0.25)
  const { pushes } = world.feature('watch')
  await expect.poll(() => pushes.length).toBe(1)
  await openAnew(page, origin + pushes[0]?.url)
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Pay with: WMON/ })
    .waitFor()
  await expect.poll(() => page.getByLabel('You pay', { exact: true }).inputValue()).toBe('400')
  await page.getByText(/^From .*Account 1$/).waitFor()
  await look(page, 'alerts-sale')
  await expect.poll(() => page.url()).toBe(`${origin}/`)
})
