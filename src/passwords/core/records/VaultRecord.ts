import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { type HybridKey, SIG_MLDSA87_ED25519 as suite } from '#core/mail/suites/signatureSuites.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { MAX_POST_ITEMS, SIGNATURE_BYTES } from '#passwords/core/constants.ts'
import { MAX_EPOCH, digestOf, isId, isWhole, jsonBytes, labelled } from '#passwords/core/formats.ts'

export interface RecordFacts {
  /** An item's new content, an item's deletion, or a description of a folder. */
  readonly op: 'put' | 'del' | 'folder'
  readonly folder: string
  readonly epoch: number
  readonly id: string
  readonly rev: number
  /** The writer's clock, in milliseconds. */
  readonly ts: number
  readonly writer: string
}

export interface VaultRecord extends RecordFacts {
  readonly body: Uint8Array
  /** On entries of shared epochs, where the seal key doesn't say who wrote. */
  readonly signature?: Uint8Array | undefined
}

export const CHUNK_BYTES = 15_360
export const MAX_REV = 2 ** 48
/** The end of `Date`'s range. */
const MAX_TS = 8.64e15
const MAX_UNSIGNED_BODY = MAX_POST_ITEMS * CHUNK_BYTES
export const MAX_SIGNED_BODY = MAX_UNSIGNED_BODY - SIGNATURE_BYTES

const OPS: readonly unknown[] = ['put', 'del', 'folder']

/** What is wrong with the fields that every part of a record repeats. */
export function factsFault(facts: Partial<Record<keyof RecordFacts, unknown>>): string | undefined {
  const { op, folder, epoch, id, rev, ts, writer } = facts
  if (!OPS.includes(op)) return 'bad op'
  if (![folder, id, writer].every(isId)) return 'ids must be 16-byte lowercase hex'
  if (!isWhole(epoch, 0, MAX_EPOCH) || !isWhole(rev, 1, MAX_REV) || !isWhole(ts, 0, MAX_TS))
    return 'epoch, rev or ts out of range'
  return op === 'folder' && id !== folder ? "a folder record's id is its folder id" : undefined
}

export function checkRecord(record: VaultRecord): void {
  const { body, signature } = record
  const fault = factsFault(record)
  if (fault) throw new Error(fault)
  if (signature && signature.length !== SIGNATURE_BYTES) throw new Error('bad signature size')
  const limit = signature ? MAX_SIGNED_BODY : MAX_UNSIGNED_BODY
  if (body.length > limit)
    throw new Error(`body of ${body.length} bytes is over the ${limit}-byte record limit`)
}

/** Only these fields, in the order of the wire format. */
export function factsOf({ op, folder, epoch, id, rev, ts, writer }: RecordFacts): RecordFacts {
  return { op, folder, epoch, id, rev, ts, writer }
}

/** With an owner it counts in their folder only, though somebody else may have one with the same id and key. */
export function signRecord(
  record: VaultRecord,
  sigSecret: HybridKey,
  rng: RandomBytes,
  owner?: string,
): VaultRecord {
  return { ...record, signature: suite.sign(sigSecret, signedMessage(record, owner), rng) }
}

/** `owner` is that of the folder in which it was found. */
export function verifyRecord(record: VaultRecord, sigPublic: HybridKey, owner: string): boolean {
  const { signature } = record
  if (!signature) return false
  return [undefined, owner].some((one) => suite.verify(sigPublic, signedMessage(record, one), signature))
}

function signedMessage(record: VaultRecord, owner: string | undefined): Uint8Array {
  const facts = jsonBytes([...Object.values(factsOf(record)), digestOf(record.body)])
  return owner === undefined ? labelled('record', facts) : labelled('record-for', hexToBytes(owner), facts)
}
