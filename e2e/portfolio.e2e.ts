import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { accountOf } from './accountOf.ts'
import { makeNewWallet } from './newWallet.ts'
import { visit } from './visit.ts'
import { reopen, withSettings } from './withSettings.ts'

const MINUTE = 60_000

test('everything has its worth, while prices move, a network fails and nobody else is asked', async () => {
  const { page, world } = await visit()
  const { evmAddress, solanaAddress } = await accountOf(await makeNewWallet(page))
  world.price('MON', 0.05)
  world.price('SOL', 200)
  world.price('USDC', 1)
  await world.fund('monad', evmAddress, '100')
  await world.fund('base', evmAddress, '40', 'USDC')
  await world.fund('solana', solanaAddress, '1')
  await page.clock.install()
  await reopen(page)
  await shows(page, '$245.00')

  world.price('SOL', 300)
  await page.clock.fastForward(2 * MINUTE)
  await shows(page, '$345.00')

  const mend = world.fault('base', { ...FAULTS.busy, times: Infinity })
  world.price('SOL', 400)
  await page.clock.fastForward(2 * MINUTE)
  await shows(page, '$445.00')
  // The dollars on Base are the last known ones, and say when they were read.
  const dollars = page.getByRole('button', { name: /^USDC/ })
  await expect.poll(() => dollars.innerText(), { timeout: 15_000 }).toMatch(/\d\d:\d\d/)
  mend()

  await withSettings(page, { privacyMode: true })
  await shows(page, '$40.00')
  const asked = world.requests.length
  await page.clock.fastForward(2 * MINUTE)
  await expect.poll(() => world.requests.length).toBeGreaterThan(asked + 20)
  const notNodes = world.requests.slice(asked).filter(({ calls }) => calls.length === 0)
  expect(notNodes.map(({ url }) => url)).toEqual([])
})

/** Figures count up to their value. */
async function shows(page: Page, total: string): Promise<void> {
  await expect.poll(() => page.locator('.z-total').innerText(), { timeout: 10_000 }).toBe(total)
}
