/*
 * Looks through a payer's outbox for a pending transaction to the entry point whose nonce a new
 * one can take over, and works out the fees for doing so. The first pending one settles the
 * result, either as its nonce with raised fees or as nothing.
 */
import { isAddressEqual, parseTransaction } from 'viem'

import { bumpFees } from '#chains/evm/replacement.ts'
import { readOutbox } from '#chains/evm/outbox.ts'
import { REPLACEABLE_CHAINS } from '#chains/evm/sentTransaction.ts'
import { txStatus } from '#chains/evm/txStatus.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { ENTRY_POINT_V07 } from '#core/chains/evm/userOperation.ts'
import type { Hex } from '#lib/encoding/hex.ts'

interface Offer {
  readonly maxFeePerGas: bigint
  readonly maxPriorityFeePerGas: bigint
}

/** The nonce of a waiting transaction whose operation has expired, if `offer` can replace it: all later ones wait behind it. */
export async function findVoidPlace(
  chain: ChainDescriptor,
  payer: Hex,
  offer: Offer,
): Promise<(Offer & { readonly nonce: number }) | undefined> {
  if (!REPLACEABLE_CHAINS.has(chain.id)) return undefined
  for (const entry of await readOutbox(chain, payer)) {
    if (entry.state === 'refused' || !entry.signed) continue
    const { to, maxFeePerGas = 0n, maxPriorityFeePerGas = 0n } = parseTransaction(entry.signed)
    if (!to || !isAddressEqual(to, ENTRY_POINT_V07)) continue
    if ((await txStatus(chain, entry.hash)) !== 'pending') continue
    const old = { type: 'eip1559', maxFeePerGas, maxPriorityFeePerGas } as const
    const fees = bumpFees(old, { type: 'eip1559', ...offer })
    // The fees needed to replace it may exceed the offer: if bumpFees asks for 11 and the offer is
    // 10, the search ends here without trying later entries.
    if (fees.type === 'legacy' || fees.maxFeePerGas > offer.maxFeePerGas) return undefined
    const { type: _, ...raised } = fees
    return { nonce: entry.nonce, ...raised }
  }
  return undefined
}
