// What a vault posts into its card bucket. A self-signature proves only that the card's keys made the post: anybody can
// sign a card that claims another's vault id, which is why lookups report conflicts and people compare safety numbers.

import { slh_dsa_sha2_128s } from '@noble/post-quantum/slh-dsa.js'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { SIG_MLDSA87_ED25519 as suite } from '#core/mail/suites/signatureSuites.ts'
import { attempt } from '#lib/attempt.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { CARD_BYTES, EXTENSION_BYTES, HQC_PUB_BYTES, SIGNATURE_BYTES } from '#passwords/core/constants.ts'
import { HEAD_BYTES, digestOf, head, labelled, startsWith } from '#passwords/core/formats.ts'

import { type VaultCard, cardFingerprint, decodeCard, encodeCard } from './card.ts'
import type { VaultKeys } from './vaultKeys.ts'

/** The keys that came after the card's fixed layout. */
export interface CardExtension {
  readonly hqcPub: Uint8Array
  readonly slhPub: Uint8Array
}

export interface CardList {
  /** Newest first. */
  readonly cards: VaultCard[]
  /** Several cards claim the vault id, or not every post could be checked. */
  readonly conflict: boolean
  readonly truncated: boolean
}

export type CardMatch = (card: VaultCard, fingerprint: string) => boolean

/** Signature checks are slow, and a flooded bucket must not make them endless. */
const MAX_DISTINCT_CARDS = 8
const MAX_TRIES = { unmatched: 4, matched: 64 }

export function publishedCard(keys: VaultKeys, rng: RandomBytes): Uint8Array {
  const card = encodeCard(keys)
  return concatBytes(head('ZKP1'), card, suite.sign(keys.sigSecret, labelled('card-self', card), rng))
}

/** `posts` are those of the vault's card bucket, oldest first. */
export function verifyCardList(
  posts: readonly Uint8Array[],
  vaultId: string,
  truncated = false,
  match?: CardMatch,
): CardList {
  const accepted = new Map<string, VaultCard>()
  const tries = new Map<string, number>()
  const seen = new Set<string>()
  for (const post of posts.toReversed()) {
    const parsed = parsePublishedCard(post, vaultId)
    if (!parsed) continue
    const { card, encoded, signature } = parsed
    const [fingerprint, postDigest] = [digestOf(encoded), digestOf(post)]
    if (accepted.has(fingerprint) || seen.has(postDigest) || (match && !match(card, fingerprint))) continue
    seen.add(postDigest)
    const tried = tries.get(fingerprint) ?? 0
    if (
      tried === 0 ? tries.size >= MAX_DISTINCT_CARDS : tried >= MAX_TRIES[match ? 'matched' : 'unmatched']
    ) {
      truncated = true
      continue
    }
    tries.set(fingerprint, tried + 1)
    if (suite.verify(card.sigPublic, labelled('card-self', encoded), signature))
      accepted.set(fingerprint, card)
  }
  return { cards: [...accepted.values()], conflict: accepted.size > 1 || truncated, truncated }
}

/** A fingerprint says more than a self-signature, and any number of posts may repeat the card with a broken one. */
export function pinnedCard(
  posts: readonly Uint8Array[],
  vaultId: string,
  fingerprint: string,
): VaultCard | undefined {
  const parsed = posts.map((post) => parsePublishedCard(post, vaultId))
  return parsed.find((one) => one && digestOf(one.encoded) === fingerprint)?.card
}

function parsePublishedCard(post: Uint8Array, vaultId: string) {
  if (post.length !== HEAD_BYTES + CARD_BYTES + SIGNATURE_BYTES || !startsWith(post, head('ZKP1')))
    return undefined
  const encoded = post.subarray(HEAD_BYTES, -SIGNATURE_BYTES)
  const card = attempt(() => decodeCard(encoded))
  if (!card || bytesToHex(card.vaultId) !== vaultId) return undefined
  return { card, encoded, signature: post.subarray(-SIGNATURE_BYTES) }
}

export function publishedExtension(keys: VaultKeys, rng: RandomBytes): Uint8Array {
  const slh = slh_dsa_sha2_128s.keygen(keys.slhSeed)
  wipe(slh.secretKey)
  const signed = concatBytes(extensionHead(keys), keys.hqcPub, slh.publicKey)
  return concatBytes(signed, suite.sign(keys.sigSecret, labelled('card-extension', signed), rng))
}

/** The extension in a post, if it is this card's and the card signed it. */
export function verifyExtension(post: Uint8Array, card: VaultCard): CardExtension | undefined {
  const prefix = extensionHead(card)
  if (post.length !== prefix.length + EXTENSION_BYTES + SIGNATURE_BYTES || !startsWith(post, prefix))
    return undefined
  const signed = post.subarray(0, -SIGNATURE_BYTES)
  if (!suite.verify(card.sigPublic, labelled('card-extension', signed), post.subarray(-SIGNATURE_BYTES)))
    return undefined
  const body = signed.subarray(prefix.length)
  return { hqcPub: body.slice(0, HQC_PUB_BYTES), slhPub: body.slice(HQC_PUB_BYTES) }
}

const extensionHead = (card: VaultCard) => concatBytes(head('ZKX1'), hexToBytes(cardFingerprint(card)))
