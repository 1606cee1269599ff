// Events as NIP-01 has them, and the two NIP-19 forms that a person meets.

import { schnorr } from '@noble/curves/secp256k1.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { fromBech32, toBech32 } from '#lib/encoding/bech32.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/**
 * The field names are those sent over the wire. A signed event must stay as it is: changing any
 * field but `sig` changes the hash that `id` must equal.
 */
export interface NostrEvent {
  readonly id: string
  readonly pubkey: string
  readonly created_at: number
  readonly kind: number
  readonly tags: readonly (readonly string[])[]
  readonly content: string
  readonly sig: string
}

export const KIND = { profile: 0, note: 1, follows: 3 } as const
const MAX_FOLLOWS = 400

/**
 * Lowercase only, so that equal keys are equal strings and can be compared or used as map keys.
 */
const isHex32 = (value: unknown): value is string => /^[\da-f]{64}$/.test(asText(value))
const isWhole = (value: unknown, most: number) =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= most
const isTag = (tag: unknown) => Array.isArray(tag) && tag.every((part) => typeof part === 'string')

/** Well-formed, with the id of its content and its author's signature. */
export function isValidNostrEvent(event: unknown): event is NostrEvent {
  const { id, pubkey, sig, created_at, kind, tags, content } = asRecord(event)
  // The cheap checks of shape and size run first, so malformed or huge events never reach the
  // hashing and the signature check.
  if (!isHex32(id) || !isHex32(pubkey) || typeof sig !== 'string' || !/^[\da-f]{128}$/.test(sig)) return false
  if (!isWhole(created_at, Number.MAX_SAFE_INTEGER) || !isWhole(kind, 65_535)) return false
  if (typeof content !== 'string' || content.length > 200_000) return false
  if (!Array.isArray(tags) || tags.length > 5000 || !tags.every(isTag)) return false
  // The id is the hash of exactly this array, in this order and without spaces. Reordering it
  // would make each genuine event fail.
  const hash = sha256(utf8ToBytes(JSON.stringify([0, pubkey, created_at, kind, tags, content])))
  return (
    bytesToHex(hash) === id &&
    attempt(() => schnorr.verify(hexToBytes(sig), hash, hexToBytes(pubkey))) === true
  )
}

/**
 * Takes 64 hex digits or an npub, in either letter case, and gives lowercase hex. Anything else
 * gives undefined, which `link` reports as `nostr.npub`.
 */
export function npubToHex(typed: string): string | undefined {
  const text = typed.trim().toLowerCase()
  if (/^[\da-f]{64}$/.test(text)) return text
  if (!/^npub1[02-9ac-hj-np-z]{58}$/.test(text)) return undefined
  return attempt(() => bytesToHex(fromBech32(text).bytes))
}

export const noteId = (hexId: string): string | undefined =>
  isHex32(hexId) ? toBech32('note', hexToBytes(hexId)) : undefined

/** Whom the key follows, by its newest list. */
export function nostrFollows(events: readonly NostrEvent[], pubkey: string): string[] {
  const tags = newestOfEach(events, KIND.follows).get(pubkey)?.tags ?? []
  const followed = tags.flatMap(([type, key]) => (type === 'p' && isHex32(key) ? [key] : []))
  // Duplicates go before the cut, so the limit counts distinct keys: a, b, a becomes a, b.
  return [...new Set(followed)].slice(0, MAX_FOLLOWS)
}

export interface NostrProfile {
  readonly name: string
  readonly handle: string
}

/**
 * The content of a profile event is itself JSON, written by its author, so it is parsed under
 * `attempt` and each field is read as text. `display_name` wins for the name and `nip05` for the
 * handle; both fall back to `name`.
 */
export function nostrProfiles(events: readonly NostrEvent[]): Map<string, NostrProfile> {
  return new Map(
    [...newestOfEach(events, KIND.profile)].map(([pubkey, { content }]) => {
      const { name, display_name, nip05 } = asRecord(attempt<unknown>(() => JSON.parse(content)))
      return [pubkey, { name: asText(display_name) || asText(name), handle: asText(nip05) || asText(name) }]
    }),
  )
}

function newestOfEach(events: readonly NostrEvent[], kind: number): Map<string, NostrEvent> {
  const newest = new Map<string, NostrEvent>()
  for (const event of events) {
    // Starting from -1 lets an event with time 0 count. On a tie the first stays: of times 5, 9
    // and 9, the first 9 is kept.
    const isNewer = event.created_at > (newest.get(event.pubkey)?.created_at ?? -1)
    if (event.kind === kind && isNewer) newest.set(event.pubkey, event)
  }
  return newest
}
