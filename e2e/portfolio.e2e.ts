import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { pause } from '#lib/pause.ts'
import { FAULTS } from '#world/faults.ts'
import type { World } from '#world/world.ts'

import type { Visit } from './visit.ts'
import { visitHome } from './visitHome.ts'
import { withSettings } from './withSettings.ts'

test('everything has its worth, while prices move, a network fails and nobody else is asked', async () => {
  const visitor = await visitHome({
    holds: ({ evmAddress, solanaAddress }) => [
      ['monad', evmAddress, '100'],
      ['base', evmAddress, '40', 'USDC'],
      ['solana', solanaAddress, '1'],
    ],
    before: ({ page, world }) => {
      world.price('MON', 0.05)
      world.price('SOL', 200)
      world.price('USDC', 1)
      return page.clock.install()
    },
  })
  const { page, world } = visitor
  await shows(page, '$245.00')

  world.price('SOL', 300)
  await comesToShow(visitor, '$345.00')

  const mend = world.fault('base', { ...FAULTS.busy, times: Infinity })
  world.price('SOL', 400)
  await comesToShow(visitor, '$445.00')
  // The dollars on Base are the last known ones, and say when they were read.
  const dollars = page.getByRole('button', { name: /^USDC/ })
  await expect.poll(() => dollars.innerText()).toMatch(/\d\d:\d\d/)
  mend()

  await quiet(world)
  await withSettings(page, { privacyMode: true })
  await shows(page, '$40.00')
  const asked = world.requests.length
  await passMinutes(visitor, 2)
  await expect.poll(() => world.requests.length).toBeGreaterThan(asked + 20)
  const notNodes = world.requests.slice(asked).filter(({ calls }) => calls.length === 0)
  // The app's own relay is asked once whether it moves passkey accounts, and is told no address.
  expect(notNodes.map(({ url }) => url).filter((url) => !url.endsWith('/monad-sponsor/health'))).toEqual([])
})

/** Figures count up to their value. */
async function shows(page: Page, total: string): Promise<void> {
  await expect.poll(() => page.locator('.z-total').innerText()).toBe(total)
}

/** A read that is under way during a jump of the clock runs out of time, and only the next one brings the price. */
async function comesToShow(visitor: Visit, total: string): Promise<void> {
  const afterMinutes = async () => {
    await passMinutes(visitor, 2)
    await quiet(visitor.world)
    return visitor.page.locator('.z-total').innerText()
  }
  await expect.poll(afterMinutes).toBe(total)
}

/** Minutes pass when nobody waits for an answer: the wallet would give up on it. */
async function passMinutes({ page, world }: Visit, minutes: number): Promise<void> {
  await quiet(world)
  await page.clock.fastForward(minutes * 60_000)
}

async function quiet({ requests }: World): Promise<void> {
  for (let asked = -1; asked !== requests.length; await pause(700)) asked = requests.length
}
