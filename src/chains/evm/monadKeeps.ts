// Monad lets a plain account be emptied. One that runs a contract's code, so that others can pay its fees, has to keep
// 10 MON: what would take it below that is reverted.

import { getBalance } from 'viem/actions'

import { sendingT as t } from '#chains/texts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { withFate } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { evmClient } from './evmClient.ts'
import type { EvmOutcome } from './followCall.ts'
import { hasCode } from './hasCode.ts'

export const MONAD_KEEPS = 10n ** 19n

/** False where no node says. */
export const runsCode = (chain: ChainDescriptor, account: Hex): Promise<boolean> =>
  hasCode(evmClient(chain), account).catch(() => false)

/** Says so of a call that has failed by it, since the network gives no reason. */
export async function explainKept(
  chain: ChainDescriptor,
  from: Hex,
  value: bigint | undefined,
  ended: EvmOutcome,
): Promise<EvmOutcome> {
  if (ended.is !== 'reverted' || !value || chain.id !== 'monad') return ended
  const balance = await getBalance(evmClient(chain), { address: from }).catch(() => undefined)
  if (balance === undefined || balance - value >= MONAD_KEEPS || !(await runsCode(chain, from))) return ended
  return { ...ended, error: withFate(new UserError(t('monadKeeps'), { cause: ended.error }), 'reverted') }
}
