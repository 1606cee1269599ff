import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { photograph } from './photograph.ts'
import { press } from './press.ts'
import { openFeature } from './simpleHome.ts'
import { tokensOf } from './tokensOf.ts'
import { POWER, visitHome } from './visitHome.ts'
import { withSettings } from './withSettings.ts'

const HONEY = '0x4807219365502178946031875520964713580401'

test('a swap into a coin that nobody buys back is refused, also over a bridge, and one into an honest young coin is not', async () => {
  const { page, world, account } = await visitHome({
    with: ['riskyTokens', 'nadFun', 'routes'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '1000'],
      ['base', evmAddress, '0.01'],
      ['base', evmAddress, '50', 'USDC'],
    ],
  })
  const quote = async (pay: RegExp, amount: string, token: string) => {
    await openFeature(page, 'Swap')
    await page.getByRole('button', { name: /^Pay with/ }).click()
    await page.getByRole('dialog', { name: 'Pay with' }).getByRole('button', { name: pay }).first().click()
    await page.getByLabel('You pay', { exact: true }).fill(amount)
    await page.getByRole('button', { name: /^You receive/ }).click()
    await page.getByLabel('Name, symbol or address').fill(token)
    const found = page.getByRole('dialog', { name: 'You receive' })
    await found.getByRole('button', { name: /Monad/ }).first().click()
    await press(page, 'Get a quote')
  }
  const isBlocked = () => page.getByRole('button', { name: 'Buying is blocked' }).isDisabled()

  await quote(/^MON/, '100', HONEY)
  await page.getByText('ZELVAR won’t buy what you couldn’t sell.').waitFor()
  await expect.poll(isBlocked).toBe(true)
  await photograph(page, 'swap-trap')
  await press(page, 'Close')

  await quote(/^USDC .*Base/, '40', HONEY)
  await page.getByText('ZELVAR won’t buy what you couldn’t sell.').waitFor()
  await expect.poll(isBlocked).toBe(true)
  await press(page, 'Close')

  const { COMET } = world.feature('nadFun').tokens
  await quote(/^MON/, '50', COMET)
  await page.getByText('There’s an offer to buy it back').waitFor()
  await confirmReview(page, 'Swap 50 MON')
  await page.getByText('Swapped 50 MON for COMET').waitFor()
  expect(await tokensOf(world, account.evmAddress, HONEY)).toBe(0n)
})

test('what a stranger sent counts only if somebody buys it, and the total waits for nobody who is silent', async () => {
  const { page } = await visitHome({
    with: ['riskyTokens'],
    settings: POWER,
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '100', 'USDC'],
      ['monad', evmAddress, '5000000', 'HONEY'],
    ],
    before: (home) => home.world.price('HONEY', 0.002),
  })
  const total = page.locator('.z-total').first()
  const honey = page.locator('.z-holding', { hasText: 'HONEY' }).first()
  await honey.getByText('can’t be sold').waitFor()
  // A dollar's price moves a little.
  await expect.poll(() => total.innerText()).toMatch(/^\$(99\.9|100\.0)\d$/)
  await photograph(page, 'trap-row')
  await honey.click()
  await page.getByText('nobody buys it back').waitFor()
  await photograph(page, 'trap-page')
  await press(page, 'Close')

  await withSettings(page, { uiMode: 'simple' })
  await page.getByText('Can’t be sold').waitFor()
  await photograph(page, 'trap-simple')
})
