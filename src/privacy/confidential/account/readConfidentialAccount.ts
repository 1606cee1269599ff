/*
 * Fetches an account, its queue and the sealed notes in turn, then opens them with the owner's
 * keys. The order matters: the queue is read from the state's head, and the notes are looked up by
 * the indexes and blocks that the queue gives. Queue, places, notes and words belong together by
 * position, so none of them may be filtered or sorted alone.
 */
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { PENDING_KIND, contextV2, splitPendingWord } from '#core/privacy/confidential/confidentialProtocol.ts'
import { atMost } from '#lib/atMost.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { ReadAccount } from '#privacy/confidential/ConfidentialVersion.ts'
import { wrapperV3Abi } from '#privacy/confidential/contracts/confidentialAbis.ts'
import { freshRead } from '#privacy/confidential/contracts/freshRead.ts'

import { accountView, openPendingEntries } from './openPendingEntries.ts'
import { type NotePlace, readNote } from './readNote.ts'
import { readQueue } from './readQueue.ts'

/**
 * The word holds only kind and value; the block number is kept to find the sealed note that
 * belongs to it.
 */
export interface QueuedWord {
  readonly kindAndValue: bigint
  readonly blockNumber: bigint
}

export interface OpenAccount extends ReadAccount {
  /** Where the words and notes of the queue came from, to read one of them again. */
  readonly places: readonly NotePlace[]
}

/** A balance of version 2 or 3 with its whole queue, as its owner sees it. */
export async function readConfidentialAccount(
  chain: ChainDescriptor,
  wrapper: Hex,
  address: Hex,
  keys: ConfidentialKeys,
): Promise<OpenAccount> {
  const client = evmClient(chain)
  // The version 3 ABI is used for version 2 as well, so both must answer `account` and `pending`
  // in the same shape.
  const contract = { address: wrapper, abi: wrapperV3Abi } as const
  const state = await freshRead(() =>
    readContract(client, { ...contract, functionName: 'account', args: [address] }),
  )
  const queue = await readQueue<QueuedWord>(state, (from, limit) =>
    readContract(client, { ...contract, functionName: 'pending', args: [address, from, limit] }),
  )
  const places = queue.map(({ blockNumber: block }, at) => ({
    wrapper,
    to: address,
    index: state.head + BigInt(at),
    block,
  }))
  // One limiter for the whole queue; made anew inside the loop, it would hold nothing back.
  const four = atMost(4)
  // Deposits resolve to `undefined` to keep the positions aligned. One note that fails to load
  // rejects the whole read.
  const notes = await Promise.all(
    places.map((place, at) =>
      isNote(queue[at]) ? four(() => readNote(chain, place)) : Promise.resolve(undefined),
    ),
  )
  // The balance's blinding and encryption are bound to this value, so another wrapper or address
  // would make `accountView` throw once an update has been made.
  const context = contextV2(MONAD_CHAIN_ID, wrapper, address)
  const words = queue.map(({ kindAndValue }) => kindAndValue)
  const unconsumed = openPendingEntries(keys, state.head, words, notes)
  return { state, unconsumed, view: accountView(keys, state, context, unconsumed), context, places }
}

const isNote = (word: QueuedWord | undefined) =>
  word !== undefined && splitPendingWord(word.kindAndValue).kind === PENDING_KIND.NOTE
