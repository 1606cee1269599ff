import { simulateSolanaMessage } from '#chains/solana/simulateSolanaMessage.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import { SOLANA_BASE_FEE } from '#core/chains/solana/solanaBaseFee.ts'
import { splitWireTransaction } from '#core/chains/solana/wireTransaction.ts'
import { buildV0Transaction } from '#guard/solana/buildV0Transaction.ts'
import { priorityFeeOf } from '#guard/solana/core/priorityFee.ts'
import { simulationFailureReason } from '#guard/solana/core/simulationFailureReason.ts'
import { attempt } from '#lib/attempt.ts'
import type { RouteQuote } from '#swap/core/route.ts'
import { computeBudgetFor } from '#swap/core/zeroEx.ts'

import { ROUTING_TEXTS } from './texts.ts'

export type QuoteCheck = { readonly ok: true } | { readonly ok: false; readonly reason: string }

/** A Solana route's unsigned transaction in base64; nothing for another kind. Throws when its instructions don't compile. */
export async function solanaTransactionOf(
  chain: ChainDescriptor,
  { provider, execution }: RouteQuote,
): Promise<string | undefined> {
  if (execution.kind === 'solana') return execution.txBase64
  if (execution.kind !== 'solana-instructions') return undefined
  const { payer, instructions, altAddresses } = execution
  return buildV0Transaction(chain.rpcs, payer, instructions, altAddresses, computeBudgetFor(provider))
}

/** What the network takes: it stands in the transaction. Nothing where that can't be read. */
export const solanaRouteFee = (txBase64: string, payer: string): NetworkFee | undefined =>
  attempt(() => {
    const { sigCount, message } = splitWireTransaction(txBase64)
    const fee = SOLANA_BASE_FEE * BigInt(sigCount) + priorityFeeOf(message, payer)
    return { about: fee, most: fee }
  })

/** Reports only a definite failure. What can't be simulated passes here, and meets the guard before it is signed. */
export async function simulateQuoteTransaction(
  chain: ChainDescriptor,
  txBase64: string,
  signer: string,
): Promise<QuoteCheck> {
  try {
    const { sigCount, message } = splitWireTransaction(txBase64)
    if (sigCount !== 1) return { ok: false, reason: ROUTING_TEXTS.en['routing.extraSigners'] }
    const { err, logs } = await simulateSolanaMessage(chain, message, signer)
    return err ? { ok: false, reason: simulationFailureReason(logs) } : { ok: true }
  } catch {
    return { ok: true }
  }
}
