/*
 * Registers hooks that put a simulated world in place of the network for a whole test file, and
 * renew the storage and the wallet before each test. The returned object is empty until
 * `beforeAll` has run, so its fields must be read inside tests or hooks, not destructured while
 * the file loads.
 */
import { afterAll, beforeAll, beforeEach, vi } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { FeatureName } from '#world/features.ts'
import { type World, createWorld } from '#world/world.ts'

import { openTestWallet } from './connectedSite.ts'
import { memoryLocalStorage } from './memoryLocalStorage.ts'

/** One world for a test file, as its global `fetch`: ETH costs $2,000, SOL $100, and the account has 10 ETH and 5,000 USDC. */
export function sitesWorld(more: readonly FeatureName[] = []) {
  const here = {} as {
    world: World
    account: WalletAccount
    other: WalletAccount
    storage: ReturnType<typeof memoryLocalStorage>
  }
  beforeAll(async () => {
    const world = (here.world = await createWorld({ with: ['reputation', 'traps', ...more] }))
    vi.stubGlobal('fetch', world.fetch)
    world.price('ETH', 2000)
    world.price('SOL', 100)
    const { account } = Object.assign(here, await openTestWallet())
    await world.fund('base', account.evmAddress, '10')
    await world.fund('base', account.evmAddress, '5000', 'USDC')
  })
  // Arguments are evaluated from left to right, so the new storage is in place before the wallet
  // opens.
  beforeEach(async () => void Object.assign(here, { storage: memoryLocalStorage() }, await openTestWallet()))
  afterAll(() => here.world.close())
  return here
}
