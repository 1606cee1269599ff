import { REMEMBERED_MS, sureEnd } from '#chains/agreed.ts'
import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { pause } from '#lib/pause.ts'

import { solanaRpc } from './solanaRpc.ts'
import { type SignatureState, readSignature } from './solanaSignature.ts'

/** 150 blocks of 400 ms. Skipped slots only make it longer. */
export const BLOCKHASH_LIFETIME_MS = 60_000

export interface BlockhashWindow {
  readonly blockhash: string
  readonly lastValidBlockHeight?: number
  /** A slot at which a node knew the blockhash. */
  readonly validAtSlot?: number
}

const TRIES = 4
const LAG_PAUSE_MS = 700

/** For a blockhash that somebody else chose. Throws unless a node knows it: otherwise nobody could tell when it expires. */
export async function windowOf(chain: ChainDescriptor, blockhash: string): Promise<BlockhashWindow> {
  for (let tries = 1; ; tries++) {
    const { isValid, slot } = await readValidity(chain, blockhash, 'processed')
    if (isValid) return { blockhash, validAtSlot: slot }
    if (tries === TRIES) throw new Error('Blockhash not found')
    await pause(LAG_PAUSE_MS)
  }
}

/**
 * The lookup of one transaction. "expired" needs our own clock, the block height, the blockhash itself and the history of a
 * node that is at least that far to agree, and no other node may know it.
 */
export function lookUpWithin(
  chain: ChainDescriptor,
  signature: string,
  window: BlockhashWindow & { readonly validUntilMs: number },
): () => Promise<TransactionState> {
  const { blockhash, lastValidBlockHeight = 0, validUntilMs } = window
  // A lagging node also calls a blockhash invalid that it hasn't seen yet, so it must have come this far.
  let leastSlot = window.validAtSlot ?? 0
  return async () => {
    const isOver = Date.now() >= validUntilMs
    const state = await readSignature(chain, signature)
    if (state.is !== 'open' || state.unknownAtSlot === undefined) return stateOf(state)
    if (!isOver) {
      leastSlot = Math.max(leastSlot, state.unknownAtSlot)
      return { is: 'missing' }
    }
    const [epoch, { isValid, slot }] = await Promise.all([
      solanaRpc(chain.rpcs, 'getEpochInfo', [{ commitment: 'finalized' }]),
      readValidity(chain, blockhash, 'finalized'),
    ])
    const { blockHeight = 0, absoluteSlot = Infinity } = epoch as {
      blockHeight?: number
      absoluteSlot?: number
    }
    const search = (from: ChainDescriptor) =>
      readSignature(from, signature, { searchTransactionHistory: true })
    const last = await search(chain)
    const isClosed = blockHeight > lastValidBlockHeight && !isValid && slot >= leastSlot
    const isUnknown = last.is === 'open' && (last.unknownAtSlot ?? 0) >= Math.max(absoluteSlot, slot)
    const isForgotten = Date.now() - validUntilMs > REMEMBERED_MS
    if (!isClosed || !isUnknown || isForgotten) return stateOf(last)
    return sureEnd({ is: 'expired' }, chain, async (one) => stateOf(await search(one)))
  }
}

const stateOf = (state: SignatureState): TransactionState =>
  state.is === 'open' ? { is: state.isSeen ? 'pending' : 'missing' } : state

async function readValidity(
  chain: ChainDescriptor,
  blockhash: string,
  commitment: 'processed' | 'finalized',
): Promise<{ isValid: boolean; slot: number }> {
  const answer = await solanaRpc(chain.rpcs, 'isBlockhashValid', [blockhash, { commitment }])
  const { value, context } = (answer ?? {}) as { value?: unknown; context?: { slot?: unknown } }
  if (typeof value !== 'boolean' || typeof context?.slot !== 'number')
    throw new Error('Solana RPC gave no answer on the blockhash')
  return { isValid: value, slot: context.slot }
}
