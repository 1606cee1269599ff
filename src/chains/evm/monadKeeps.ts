// Monad lets a plain account be emptied, unless another transaction of it was in the last few blocks. One that runs a
// contract's code, so that others can pay its fees, has to keep 10 MON. What breaks either rule is reverted.

import { getBalance } from 'viem/actions'

import { sendingT as t } from '#chains/texts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'

import { evmClient } from './evmClient.ts'
import type { EvmCall } from './examineCall.ts'
import { hasCode } from './hasCode.ts'

export const MONAD_KEEPS = 10n ** 19n

/** False where no node says. */
export const runsCode = (chain: ChainDescriptor, account: Hex): Promise<boolean> =>
  hasCode(evmClient(chain), account).catch(() => false)

const REST_MS = 4500
const lastBlockAt = new Map<string, number>()

/** To be called when a transaction of the account is in a block. */
export function noteBlock({ id }: ChainDescriptor, from: Hex): void {
  if (id === 'monad') lastBlockAt.set(from.toLowerCase(), Date.now())
}

/** A payment that leaves less than 10 MON right after another transaction waits until that no longer counts. */
export async function waitToDip(chain: ChainDescriptor, from: Hex, value = 0n): Promise<void> {
  const restMs = (lastBlockAt.get(from.toLowerCase()) ?? 0) + REST_MS - Date.now()
  if (chain.id !== 'monad' || value === 0n || restMs <= 0) return
  const balance = await getBalance(evmClient(chain), { address: from }).catch(() => MONAD_KEEPS + value)
  if (balance - value < MONAD_KEEPS) await pause(Math.min(restMs, REST_MS))
}

/** Throws before anything is signed where the network would revert the call without a reason. */
export async function assertKept(
  chain: ChainDescriptor,
  from: Hex,
  { to, value = 0n }: EvmCall,
  balance: bigint,
): Promise<void> {
  if (chain.id !== 'monad' || value === 0n || balance - value >= MONAD_KEEPS) return
  if (to?.toLowerCase() === from.toLowerCase() || !(await runsCode(chain, from))) return
  throw new UserError(t('monadKeeps'), { code: 'monad-keeps' })
}
