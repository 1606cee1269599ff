import { keepWhileOpen } from '#chains/solana/openSolanaPayments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { assertNoneOpen, keepWrittenDown } from '#defi/lending/markets/openTransaction.ts'
import { openListOf } from '#defi/onceStep.ts'
import { assertNoEarlier } from '#defi/solanaYield/simulateThenSend.ts'
import { type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'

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
    await (isSolana ? assertNoEarlier : assertNoneOpen)(chain, list)
  } catch (error) {
    return unsent(error)
  }
  return (isSolana ? keepWhileOpen : keepWrittenDown)(list, onProgress, send)
}
