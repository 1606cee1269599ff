import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isRecord } from '#lib/isRecord.ts'
import { pause } from '#lib/pause.ts'

import { solanaRpc } from './solanaRpc.ts'

/** A transaction as the network has it. */
export type SignatureState =
  | { readonly is: 'confirmed' }
  /** In a block without effect; `error` is the network's own, as JSON. */
  | { readonly is: 'failed'; readonly error: string }
  /** Not confirmed: unknown at the given slot, or seen in a block that may still be given up. */
  | { readonly is: 'open'; readonly unknownAtSlot?: number; readonly isSeen?: true }

export async function readSignature(
  chain: ChainDescriptor,
  signature: string,
  options: { searchTransactionHistory?: boolean } = {},
): Promise<SignatureState> {
  const params = options.searchTransactionHistory ? [[signature], options] : [[signature]]
  const answer = (await solanaRpc(chain.rpcs, 'getSignatureStatuses', params)) as {
    context?: { slot?: number }
    value?: ({ err?: unknown; confirmationStatus?: unknown } | null)[]
  } | null
  const found = answer?.value?.[0]
  if (!isRecord(found)) {
    const slot = answer?.context?.slot
    return { is: 'open', ...(found === null && typeof slot === 'number' && { unknownAtSlot: slot }) }
  }
  const { err, confirmationStatus } = found
  // Until then the block itself may be given up, and another one take the transaction with success.
  if (confirmationStatus === 'processed') return { is: 'open', isSeen: true }
  if (confirmationStatus !== 'confirmed' && confirmationStatus !== 'finalized') return { is: 'open' }
  if (err) return { is: 'failed', error: JSON.stringify(err) }
  return { is: 'confirmed' }
}

export const POLL_MS = 1500
/** How every error begins that says: in a block, but without effect. */
export const FAILED_ON_CHAIN = 'Transaction failed on-chain: '

/** Waits until the transaction is confirmed. Throws when it failed there, when time runs out or no node answers. */
export async function confirmSolanaSignature(
  chain: ChainDescriptor,
  signature: string,
  timeoutMs = 60_000,
): Promise<true> {
  const end = Date.now() + timeoutMs
  while (Date.now() < end) {
    const state = await readSignature(chain, signature)
    if (state.is === 'confirmed') return true
    if (state.is === 'failed') throw new Error(FAILED_ON_CHAIN + state.error)
    await pause(POLL_MS)
  }
  const seconds = Math.round(timeoutMs / 1000)
  throw new Error(
    `Not confirmed within ${seconds}s — it may have dropped. Check the explorer before retrying.`,
  )
}
