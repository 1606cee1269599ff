import 'fake-indexeddb/auto'

import { generatePrivateKey } from 'viem/accounts'
import { afterAll, beforeAll, vi } from 'vitest'

import { monad } from '#chains/evm/monad.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { runAutopilotAction } from '#orders/autopilot/runAutopilotAction.ts'
import { vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'
import { armAgentVault } from '#orders/autopilot/vault/armAgentVault.ts'
import type { UnattendedRun } from '#orders/unattendedModes.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { createWorld, type World, type WorldOptions } from '#world/world.ts'

export const balanceOf = (holder: string, symbol = 'MON'): Promise<bigint> =>
  readTokenBalance(monad(), holder, symbol === 'MON' ? 'native' : tokenAddress('monad', symbol))

/** MON costs 4 cents. */
export function vaultWorld(features: NonNullable<WorldOptions['with']>) {
  let world: World
  let keyring: Awaited<ReturnType<typeof fakeKeyring>>
  beforeAll(async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => undefined)
    ;[world, keyring] = await Promise.all([
      createWorld({ with: ['passkeyAccount', ...features] }),
      fakeKeyring(),
    ])
    vi.stubGlobal('fetch', world.fetch)
    world.price('MON', 0.04)
    await world.evm('monad')
  }, 120_000)
  afterAll(() => world.close())

  async function newVault(mon = '0') {
    const { state } = await keyring.importPrivateKey(generatePrivateKey())
    const account = state.accounts.at(-1)
    if (!account) throw new Error('No account was added.')
    const owner = { account, keyring }
    const vault = await vaultAddressOf(owner)
    if (mon !== '0') await world.fund('monad', vault, mon)
    const run = (action: AgentAction, more: Partial<UnattendedRun> = {}, timeoutMs = 120_000) =>
      runAutopilotAction(
        {
          action,
          account,
          receiptId: null,
          portfolio: undefined,
          holdings: [],
          onStep: () => undefined,
          ...more,
        },
        { keyring, timeoutMs },
      )
    return { owner, vault, main: account.evmAddress, run }
  }

  async function armedVault(mon = '1000') {
    const made = await newVault(mon)
    const armed = await armAgentVault(made.owner, 30)
    if (typeof armed !== 'string') throw armed.error
    return made
  }
  return { world: () => world, newVault, armedVault }
}
