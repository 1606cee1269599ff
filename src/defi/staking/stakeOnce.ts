import { keepOnce, unlistedCall } from '#chains/once.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'

/** Sends a stake unless an earlier one can still land, also after a reload or in another tab. */
export function stakeOnce(
  chain: ChainDescriptor,
  payer: { readonly accountId: string; readonly payer: string },
  onProgress: OnProgress,
  send: (onProgress: OnProgress) => Promise<Outcome>,
): Promise<Outcome> {
  const once = 'defi'
  const payment = unlistedCall({ ...payer, network: chain.id, once })
  return keepOnce(chain, { ...payment, once }, onProgress, send)
}
