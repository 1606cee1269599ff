import { earlierPayment, keepWhileOpen } from '#chains/solana/openSolanaPayments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { assertNoneOpen, keepWrittenDown } from '#defi/lending/markets/openTransaction.ts'
import { lendStepT } from '#defi/lending/markets/texts.ts'
import { openListOf } from '#defi/onceStep.ts'
import { type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

/** Sends a stake unless an earlier one can still land, also after a reload or in another tab. */
export async function stakeOnce(
  chain: ChainDescriptor,
  owner: string,
  onProgress: OnProgress,
  send: (onProgress: OnProgress) => Promise<Outcome>,
): Promise<Outcome> {
  const isSolana = chain.id === 'solana'
  const list = isSolana ? `stake ${owner}` : openListOf(chain, owner)
  try {
    if (!isSolana) await assertNoneOpen(chain, list)
    else if ((await earlierPayment(chain, list)) === 'open')
      throw new UserError(lendStepT('earlierOpen'), { code: 'earlier-open' })
  } catch (error) {
    return unsent(error)
  }
  return (isSolana ? keepWhileOpen : keepWrittenDown)(list, onProgress, send)
}
