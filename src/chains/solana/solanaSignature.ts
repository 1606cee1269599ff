import { sureEnd } from '#chains/agreed.ts'
import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isRecord } from '#lib/isRecord.ts'

import { solanaRpc } from './solanaRpc.ts'

export type SignatureState =
  | Extract<TransactionState, { is: 'done' | 'reverted' }>
  /** Not confirmed: unknown at the given slot, or seen in a block that may still be given up. */
  | { readonly is: 'open'; readonly unknownAtSlot?: number; readonly isSeen?: true }

interface SignatureOptions {
  readonly searchTransactionHistory?: boolean
}

/** What failed is paid again, by the person or over another route, so no single node gets to say that. */
export async function readSignature(
  chain: ChainDescriptor,
  signature: string,
  options: SignatureOptions = {},
): Promise<SignatureState> {
  const read = ({ rpcs }: ChainDescriptor) => readFrom(rpcs, signature, options)
  return sureEnd(await read(chain), chain, read)
}

async function readFrom(
  rpcs: readonly string[],
  signature: string,
  options: SignatureOptions,
): Promise<SignatureState> {
  const params = options.searchTransactionHistory ? [[signature], options] : [[signature]]
  const answer = (await solanaRpc(rpcs, 'getSignatureStatuses', params)) as {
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
  if (!err) return { is: 'done' }
  return { is: 'reverted', error: new Error(`Transaction failed on-chain: ${JSON.stringify(err)}`) }
}
