import { keepOnce } from '#chains/once.ts'
import type { PaidOut } from '#chains/payments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { OnProgress, Outcome } from '#lib/outcome.ts'

/** Sends a stake unless an earlier one can still land, also after a reload or in another tab. */
export function stakeOnce(
  chain: ChainDescriptor,
  payer: { readonly accountId: string; readonly payer: string },
  paid: PaidOut,
  onProgress: OnProgress,
  send: (onProgress: OnProgress) => Promise<Outcome>,
): Promise<Outcome> {
  const payment = { ...paid, ...payer, network: chain.id, once: 'defi' }
  return keepOnce(chain, payment, onProgress, send)
}
