/// <reference lib="dom" />
import { expect, test } from 'vitest'

import { TOKEN_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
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
      context.route(/solana/, (route) => {
        const asked = route.request().postDataJSON() as { method?: string; params: unknown } | null
        const isList =
          asked?.method === 'getTokenAccountsByOwner' && JSON.stringify(asked).includes(TOKEN_PROGRAM_ID)
        return isList
          ? route.fulfill({ json: { jsonrpc: '2.0', id: 1, result: { value: manyTokens() } } })
          : route.fallback()
      }),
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

function manyTokens(): object[] {
  return Array.from({ length: 2_500 }, (_, at) => {
    const mint = bytesToBase58(
      Uint8Array.from({ length: 32 }, (__, byte) => (byte < 2 ? at >> (8 * byte) : 7)),
    )
    const tokenAmount = { amount: `${at + 1}000000`, decimals: 6 }
    return { account: { data: { parsed: { info: { mint, tokenAmount } } } } }
  })
}
