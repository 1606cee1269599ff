import type { Payment } from '#chains/payments.ts'
import { chainsKeys } from '#config/storageKeys/chains.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'

import { boundedWrite } from '#chains/payments.ts'
import type { SentAttempt } from './sentTransaction.ts'

// Every signed transaction of a sender that has left this device lately, whatever the nodes answered. Nodes lag, some
// never count what waits, and one that refused a transaction can still publish it, so the next nonce is chosen from here.

export type OutboxEntry = Offered | RejectedCall

interface Entry {
  readonly hash: Hex
  readonly nonce: number
  readonly atMs: number
}

export interface Offered extends Entry {
  /** "taken" by a node, "unheard" when none answered, "mined" once its receipt was read. */
  readonly state: 'taken' | 'unheard' | 'mined'
  /** Higher than `nonce` when the sender's own authorisation uses up the next one. */
  readonly lastNonce: number
  /** For offering it again; dropped once it is mined. */
  readonly signed?: Hex
}

export interface RejectedCall extends Entry {
  readonly state: 'refused'
  /** In lower case; "" for a deployment. */
  readonly to: string
  /** Equal for equal target, value and data. */
  readonly callDigest: Hex
  readonly attempt: SentAttempt
  /** As the list of payments has it, should it land after all. */
  readonly payment?: Payment
}

const KEEP_MS = 24 * 3_600_000
const KEEP = 40

/** By the key that they would have in the store. */
const unwritten = new Map<string, readonly OutboxEntry[]>()

/**
 * For an address that the store must not show to be this person's: remembered only until the page closes. After that the
 * node's count alone gives the next nonce.
 */
export function keepUnwritten(chain: ChainDescriptor, from: Hex): void {
  const key = keyOf(chain, from)
  if (!unwritten.has(key)) unwritten.set(key, [])
}

/** Empty when the store can't be read: payments go on with the node's count. */
export async function readOutbox(chain: ChainDescriptor, from: Hex): Promise<readonly OutboxEntry[]> {
  const key = keyOf(chain, from)
  return entriesOf(unwritten.get(key) ?? (await kvStore.get(key).catch(() => undefined)))
}

/** It takes the place of what had the same nonce, except of refused ones: those can still beat it. */
export function noteOffered(chain: ChainDescriptor, from: Hex, entry: Offered): Promise<boolean> {
  const stays = (one: OutboxEntry) =>
    one.hash !== entry.hash && (one.nonce !== entry.nonce || one.state === 'refused')
  return change(chain, from, (entries) => [...entries.filter(stays), entry])
}

export function noteRefused(chain: ChainDescriptor, from: Hex, entry: RejectedCall): Promise<boolean> {
  return change(chain, from, (entries) =>
    entries.some(({ hash }) => hash === entry.hash) ? entries : [...entries, entry],
  )
}

/** No other transaction with its nonce can land any more. */
export function noteMined(chain: ChainDescriptor, from: Hex, hash: Hex, nonce: number): Promise<boolean> {
  return change(chain, from, (entries) => {
    const own = entries.find((one): one is Offered => one.hash === hash && one.state !== 'refused')
    const mined: Offered = {
      state: 'mined',
      hash,
      nonce,
      lastNonce: own?.lastNonce ?? nonce,
      atMs: Date.now(),
    }
    return [...entries.filter((one) => one.nonce !== nonce), mined]
  })
}

export function forgetRefused(
  chain: ChainDescriptor,
  from: Hex,
  refused: readonly RejectedCall[],
): Promise<boolean> {
  const isNamed = (one: OutboxEntry) =>
    one.state === 'refused' && refused.some(({ hash }) => hash === one.hash)
  return change(chain, from, (entries) => entries.filter((one) => !isNamed(one)))
}

async function change(
  chain: ChainDescriptor,
  from: Hex,
  next: (entries: readonly OutboxEntry[]) => readonly OutboxEntry[],
): Promise<boolean> {
  const key = keyOf(chain, from)
  const changed = (stored: unknown) => next(entriesOf(stored)).slice(-KEEP)
  if (!unwritten.has(key)) return boundedWrite(kvStore.update(key, changed))
  unwritten.set(key, changed(unwritten.get(key)))
  return true
}

function entriesOf(stored: unknown): OutboxEntry[] {
  const isEntry = (one: unknown): one is OutboxEntry =>
    isRecord(one) && typeof one['hash'] === 'string' && typeof one['nonce'] === 'number'
  const entries = Array.isArray(stored) ? stored.filter(isEntry) : []
  return entries.filter(({ atMs }) => Math.abs(Date.now() - atMs) < KEEP_MS)
}

function keyOf(chain: ChainDescriptor, from: Hex): string {
  return `${chainsKeys.evmOutbox}:${chain.chainId}:${from.toLowerCase()}`
}
