import { parseGwei, toHex } from 'viem'
import { afterAll, beforeAll, vi } from 'vitest'

import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'
import { createWorld, type World, type WorldOptions } from '#world/world.ts'

/** One world with the accounts' contracts for a test file, behind the global `fetch`. */
export function pqWorld(options: WorldOptions = { with: ['pqAccounts'] }) {
  let world: World
  beforeAll(async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => undefined)
    world = await createWorld(options)
    vi.stubGlobal('fetch', world.fetch)
  })
  afterAll(() => {
    vi.unstubAllGlobals()
    world.close()
  })

  // One for all tests: making keys takes its time.
  let keyring: ReturnType<typeof fakeKeyring> | undefined

  /** One of the test phrase's two accounts, with coins at its ordinary and its post-quantum address. */
  async function owner(at: 0 | 1, { net = 'monad' as PqNetwork, holds = '50', payer = '20' } = {}) {
    const ring = await (keyring ??= fakeKeyring())
    const account = (await testContext()).accounts()[at]
    if (!account) throw new Error('The test phrase has two accounts.')
    const { address } = await ring.pqAccountInfo(account.id, 0, net)
    await world.fund(net, account.evmAddress, payer)
    if (holds !== '0') await world.fund(net, address, holds)
    return { account, keyring: ring, address }
  }

  /** Gas costs a little more until the answer is called, as it may while somebody reads a review. */
  const gasRises = (net: PqNetwork = 'monad') =>
    world.fault(net, { on: 'eth_maxPriorityFeePerGas', result: toHex(parseGwei('11')), times: 1000 })
  return { world: () => world, owner, gasRises }
}
