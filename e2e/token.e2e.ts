/// <reference lib="dom" />
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { POWER, visitHome } from './visitHome.ts'

test('a chart is drawn, and a refused answer hides it only until the next one', async () => {
  const { page, world } = await visitHome({
    with: ['nadFun'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '100'],
      ['monad', evmAddress, '250000', 'GLOW'],
    ],
    settings: POWER,
  })
  const chart = page.getByRole('img', { name: /^Price over/ })

  const mend = world.fault('geckoterminal', { ...FAULTS.tooManyRequests, times: Infinity })
  await page.locator('.z-holding', { hasText: 'MON' }).first().click()
  await page.getByText('The chart didn’t load.').waitFor()
  mend()
  await page.getByRole('button', { name: 'Try again' }).click()
  await chart.waitFor()
  // One refusal in between goes unnoticed.
  world.fault('geckoterminal', FAULTS.tooManyRequests)
  await page.getByRole('button', { name: '1W' }).click()
  await page.getByRole('img', { name: /^Price over 1W/ }).waitFor()
  await page.getByRole('button', { name: 'Close' }).click()

  await page.locator('.z-holding', { hasText: 'GLOW' }).first().click()
  await chart.waitFor()
  await page.getByText('40.0%').waitFor()
  await page.getByRole('button', { name: 'Pin to the top' }).click()
  await page.getByRole('button', { name: 'Close' }).click()
  await expect
    .poll(() => page.locator('.z-holding .z-name').allInnerTexts())
    .toEqual(['MON', 'GLOW', 'ETH', 'SOL', 'BNB', 'QTC', 'ALGO', 'STRK'])
})

test('of thousands of holdings only those near the window are drawn', async () => {
  const { page } = await visitHome({
    settings: { ...POWER, hideSpam: false },
    before: ({ context }) =>
      context.route('**/x/blockscout/*/api/v2/addresses/*/token-balances', (route) =>
        route.fulfill({ json: manyTokens(new URL(route.request().url()).pathname) }),
      ),
  })
  const list = page.locator('.z-rows--long')
  const height = () => list.evaluate((element) => element.getBoundingClientRect().height)
  await expect.poll(height).toBeGreaterThan(2_000 * 64)
  await page.evaluate(() => window.scrollTo(0, 100_000))
  await expect
    .poll(() =>
      page
        .locator('.z-holding')
        .evaluateAll((rows) =>
          rows.some((row) => row.getBoundingClientRect().top > 0 && row.getBoundingClientRect().top < 400),
        ),
    )
    .toBe(true)
  expect(await page.locator('.z-holding').count()).toBeLessThan(200)
  expect(await height()).toBeGreaterThan(2_000 * 64)
})

function manyTokens(path: string): object[] {
  const network = [...path].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 65_521, 7)
  return Array.from({ length: 400 }, (_, at) => ({
    token: {
      address_hash: `0x${(network * 1_000 + at).toString(16).padStart(40, '0')}`,
      name: `Token ${at}`,
      symbol: `T${at}`,
      decimals: '18',
      type: 'ERC-20',
      icon_url: null,
    },
    token_id: null,
    value: `${at + 1}000000000000000000`,
  }))
}
