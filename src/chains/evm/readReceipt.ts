import { type TransactionReceipt, toEventSelector, TransactionReceiptNotFoundError } from 'viem'
import { call as replay, getTransactionReceipt } from 'viem/actions'

import { agreed } from '#chains/agreed.ts'
import { isCausedBy } from '#chains/errorTexts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { type EvmClient, evmClient } from './evmClient.ts'
import { revertReason } from './revertReason.ts'
import { isTokenTransfer, returnsFalse } from './tokenAnswer.ts'

export interface SentCall {
  readonly from: Hex
  readonly to?: Hex | undefined
  readonly data?: Hex | undefined
}

export interface Mined {
  readonly receipt: TransactionReceipt
  /** False after a revert, and after a token transfer that returned false. */
  readonly hadEffect: boolean
  readonly feeWei: bigint | undefined
}

/**
 * Throws unless the node's receipt has our hash, a block and a known status. What had no effect is paid again, by the person
 * or over another route, so no single node gets to say that.
 */
export async function readReceipt(chain: ChainDescriptor, hash: Hex, call?: SentCall): Promise<Mined> {
  const read = (from: ChainDescriptor) => readFrom(evmClient(from), hash, call)
  const mined = await read(chain)
  return mined.hadEffect
    ? mined
    : agreedOnMined(chain, hash, read, (one, other) => one.hadEffect === other.hadEffect)
}

/** What two nodes read alike of a transaction. Throws while they don't, or don't have it. */
export async function agreedOnMined<Answer>(
  chain: ChainDescriptor,
  hash: Hex,
  read: (from: ChainDescriptor) => Promise<Answer>,
  isSame: (one: NonNullable<Answer>, other: NonNullable<Answer>) => boolean,
): Promise<Answer> {
  const ask = (from: ChainDescriptor) =>
    read(from).catch((error: unknown) => {
      if (isCausedBy(error, TransactionReceiptNotFoundError)) return null
      throw error
    })
  const told = await agreed<ChainDescriptor, Answer | null>(chain, ask, { same: isSame, alone: true })
  if (told === null) throw new TransactionReceiptNotFoundError({ hash })
  return told
}

async function readFrom(client: EvmClient, hash: Hex, call?: SentCall): Promise<Mined> {
  const receipt = await getTransactionReceipt(client, { hash })
  const { transactionHash, blockNumber, status, gasUsed, effectiveGasPrice } =
    receipt as Partial<TransactionReceipt>
  const isSound =
    transactionHash?.toLowerCase() === hash.toLowerCase() &&
    typeof blockNumber === 'bigint' &&
    (status === 'success' || status === 'reverted')
  if (!isSound) throw new Error('The node gave a malformed receipt.')
  return {
    receipt,
    hadEffect: status === 'success' && !(call && (await movedNothing(client, call, receipt))),
    feeWei: gasUsed && effectiveGasPrice ? gasUsed * effectiveGasPrice : undefined,
  }
}

const TRANSFER_EVENT = toEventSelector('Transfer(address,address,uint256)')

/** A missing event alone proves nothing, since a node may have lost the logs: the call must return false as well. */
async function movedNothing(
  client: EvmClient,
  { from, to, data }: SentCall,
  { logs }: TransactionReceipt,
): Promise<boolean> {
  if (!to || !data || !isTokenTransfer(data)) return false
  if (!Array.isArray(logs) || logs.some(({ topics }) => topics[0] === TRANSFER_EVENT)) return false
  try {
    return returnsFalse(data, (await replay(client, { account: from, to, data })).data)
  } catch (error) {
    if (revertReason(error) === undefined) throw error
    return false
  }
}
