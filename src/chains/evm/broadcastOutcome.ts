import { TransactionNotFoundError, TransactionReceiptNotFoundError } from 'viem'
import { getTransaction, getTransactionCount } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pause } from '#lib/pause.ts'

import { foundByAny } from '#chains/agreed.ts'
import { isCausedBy } from '#chains/errorTexts.ts'
import { evmClient } from './evmClient.ts'
import { type SentCall, readReceipt } from './readReceipt.ts'

/** It is on its way, it surely isn't, or nobody can tell. */
export type BroadcastVerdict = 'sent' | 'absent' | 'unsure'

export interface TxLookup {
  /** "missing": the node doesn't know it. "unknown": the node didn't answer. */
  readonly status: 'success' | 'reverted' | 'pending' | 'missing' | 'unknown'
  readonly feeWei?: bigint
}

const KNOWN_ALREADY = /already ?known|already imported|known transaction/i
const REFUSED =
  /nonce too low|nonce too high|insufficient funds|replacement transaction underpriced|transaction underpriced|intrinsic gas too low|floor data gas|exceeds block gas limit|gas limit reached|invalid sender|invalid chain ?id|max fee per gas less than block base fee|fee cap less than block base fee|execution reverted|tx fee.{0,200} exceeds/i

export function isBroadcastRejection(text: string): boolean {
  return !isKnownAlready(text) && REFUSED.test(text)
}

/** The account has used the transaction's number, perhaps for this very one. */
export function isNumberUsed(text: string): boolean {
  return /nonce too low/i.test(text)
}

export function isKnownAlready(text: string): boolean {
  return KNOWN_ALREADY.test(text)
}

/** With its `call`, a token transfer that returned false counts as reverted. */
export async function lookupTxStatus(chain: ChainDescriptor, hash: Hex, call?: SentCall): Promise<TxLookup> {
  let noReceipt = false
  try {
    const client = evmClient(chain)
    try {
      const { hadEffect, feeWei } = await readReceipt(chain, hash, call)
      return { status: hadEffect ? 'success' : 'reverted', ...(feeWei !== undefined && { feeWei }) }
    } catch (error) {
      noReceipt = isCausedBy(error, TransactionReceiptNotFoundError)
    }
    await getTransaction(client, { hash })
    return { status: 'pending' }
  } catch (error) {
    return { status: noReceipt && isCausedBy(error, TransactionNotFoundError) ? 'missing' : 'unknown' }
  }
}

/** For whatever is given up or paid again when its transaction is gone: "missing" only when no node has it. */
export async function lookupOnEachNode(
  chain: ChainDescriptor,
  hash: Hex,
  call?: SentCall,
): Promise<TxLookup['status']> {
  const look = async (from: ChainDescriptor) => {
    const { status } = await lookupTxStatus(from, hash, call)
    if (status === 'unknown') throw new Error('The node gave no answer.')
    return status === 'missing' ? undefined : status
  }
  const { status } = await lookupTxStatus(chain, hash, call)
  if (status !== 'missing') return status
  return (await foundByAny(chain, look).catch(() => undefined)) ?? status
}

/** How many of its transactions are in blocks. Null when the network doesn't answer. */
export async function latestNonceOf(chain: ChainDescriptor, address: Hex): Promise<number | null> {
  try {
    return await getTransactionCount(evmClient(chain), { address, blockTag: 'latest' })
  } catch {
    return null
  }
}

export function broadcastVerdict(seen: {
  readonly message: string
  readonly rejection: boolean
  readonly lookup: TxLookup['status']
  readonly latestNonce: number | null
  readonly nonce: number
}): BroadcastVerdict {
  const { message, rejection, lookup, latestNonce, nonce } = seen
  if (isKnownAlready(message) || ['pending', 'success', 'reverted'].includes(lookup)) return 'sent'
  return rejection && lookup === 'missing' && latestNonce !== null && latestNonce <= nonce
    ? 'absent'
    : 'unsure'
}

const LOOKS = 4
const LOOK_PAUSE_MS = 1000

/** Looks the transaction up before it believes what a failed broadcast says. */
export async function classifyBroadcastFailure(
  chain: ChainDescriptor,
  hash: Hex,
  nonce: number,
  from: Hex,
  error: unknown,
): Promise<BroadcastVerdict> {
  const message = wordsOf(error)
  const rejection = isBroadcastRejection(message)
  for (let looks = 1; ; looks++) {
    const [{ status }, latestNonce] = await Promise.all([
      lookupTxStatus(chain, hash),
      latestNonceOf(chain, from),
    ])
    const verdict = broadcastVerdict({ message, rejection, lookup: status, latestNonce, nonce })
    if (verdict !== 'absent') return verdict
    // The refusal may answer only a browser's repetition of the request, and the machine that is asked now may lag. While it
    // says that the number is free, "too low" contradicts it.
    if (looks === LOOKS) return isNumberUsed(message) ? 'unsure' : 'absent'
    await pause(LOOK_PAUSE_MS)
  }
}

export function wordsOf(error: unknown): string {
  if (typeof error !== 'object' || error === null) return String(error)
  const { message, shortMessage, details } = error as Record<string, unknown>
  return [message, shortMessage, details].filter((text) => typeof text === 'string' && text).join(' ')
}
