// A grant on its way: signed by the owner, then sealed to the member's keys and inbox, at one size whatever it says.
// Anybody can seal one that opens; it counts only once `verify` has passed with a card that the member trusts.

import { sha256 } from '@noble/hashes/sha2.js'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { KEM_MLKEM1024_HQC1 } from '#core/mail/suites/kemSuites.ts'
import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import { SIG_MLDSA87_ED25519 as suite } from '#core/mail/suites/signatureSuites.ts'
import { attempt } from '#lib/attempt.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { openBytes, sealBytes } from '#lib/crypto/sealBytes.ts'
import { type Hex, bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import {
  GRANT2_BYTES,
  GRANT2_INNER,
  GRANT_BYTES,
  GRANT_INNER,
  SIGNATURE_BYTES,
  X25519_BYTES,
} from '#passwords/core/constants.ts'
import {
  HEAD_BYTES,
  head,
  isZero,
  jsonBytes,
  labelled,
  parseJson,
  startsWith,
} from '#passwords/core/formats.ts'
import { type VaultCard, cardFingerprint } from '#passwords/core/keys/card.ts'
import { type BoxPurpose, type Encapsulation, newBoxKey, openBoxKey } from '#passwords/core/keys/hybridBox.ts'
import type { CardExtension } from '#passwords/core/keys/publishedCard.ts'
import type { VaultKeys } from '#passwords/core/keys/vaultKeys.ts'

import { type Grant, validateGrant } from './grant.ts'

/** All that is needed to check a grant's signature later. */
export interface GrantProof {
  /**
   * Selects the layout and the signature's label, so it has to be kept with the proof.
   */
  readonly generation: 1 | 2
  /** Digest of the encapsulation and the recipient's keys. */
  readonly context: Uint8Array
  /**
   * The exact JSON bytes that were signed. Encoding the parsed grant again might not give the same
   * bytes.
   */
  readonly body: Uint8Array
  readonly signature: Uint8Array
}

/**
 * Opening alone proves nothing about the sender; the caller still has to run `verify`.
 */
export interface OpenedGrant extends GrantProof {
  readonly grant: Grant
  /** Whether that card is the sender's and signed the grant. */
  readonly verify: (sender: VaultCard) => boolean
}

/**
 * The magic, the key encapsulation and the inner size change together; sealing and opening both
 * look them up here.
 */
const LAYOUTS = {
  1: { magic: 'ZKG1', kem: KEM_MLKEM1024, inner: GRANT_INNER, tooLarge: 'grant too large' },
  2: {
    magic: 'ZKG2',
    kem: KEM_MLKEM1024_HQC1,
    inner: GRANT2_INNER,
    tooLarge: 'grant too large for the second-generation layout',
  },
}
/**
 * Joined to the other key bytes it adds nothing, so both generations share one code path.
 */
const NO_HQC = new Uint8Array()

/**
 * Two bytes of length, the JSON and the signature must fit. ML-DSA-87 and Ed25519 together sign
 * with 4627 + 64 = 4691 bytes, so the longest first-generation body of 7595 bytes makes 12,288.
 */
const fits = (generation: 1 | 2, body: Uint8Array) =>
  2 + body.length + SIGNATURE_BYTES <= LAYOUTS[generation].inner

export const fitsSecondGeneration = (grant: Grant): boolean => fits(2, jsonBytes(grant))

/** With the recipient's extension it is a second-generation grant, which HQC protects as well. */
export function sealGrant(
  sender: VaultKeys,
  recipient: VaultCard,
  inbox: Hex,
  grant: Grant,
  rng: RandomBytes,
  extension?: Pick<CardExtension, 'hqcPub'>,
): Uint8Array {
  validateGrant(grant)
  // Catches a mix-up before anything is sent: the recipient drops a grant that names another
  // vault.
  if (grant.from !== bytesToHex(sender.vaultId) || grant.to !== bytesToHex(recipient.vaultId))
    throw new Error('grant from/to do not match the keys')
  const generation = extension ? 2 : 1
  const layout = LAYOUTS[generation]
  const body = jsonBytes(grant)
  if (!fits(generation, body)) throw new Error(layout.tooLarge)

  const hqcPub = extension?.hqcPub ?? NO_HQC
  const purpose = purposeOf(generation, recipient, hqcPub)
  const publicKeys = { x25519Pub: recipient.x25519Pub, kemPub: concatBytes(recipient.kemPub, hqcPub) }
  const { key, ...sent } = newBoxKey(purpose, publicKeys, rng)
  // The signature covers the encapsulation and the recipient's keys, so the key has to be made
  // first. A signature lifted into another post doesn't match its context.
  const message = signedMessage({ generation, context: contextOf(purpose, sent), body })
  // Starts as zeros, and what the signature leaves free stays zero. Encrypting the full length
  // gives every grant of a generation the same size.
  const inner = new Uint8Array(layout.inner)
  inner.set(toBigEndian(body.length, 2))
  inner.set(body, 2)
  inner.set(suite.sign(sender.sigSecret, message, rng), 2 + body.length)
  const sealed = sealBytes(key, inner, boundData(layout.magic, inbox, sent), rng)
  // Clears the box key and the plain copies; the post needs just the sealed bytes.
  wipe(key, inner, body, message)
  return concatBytes(head(layout.magic), sent.oneTimePub, sent.cipherText, sealed)
}

/** Anybody can make a card whose keys are no keys. */
export const canSealTo = (recipient: VaultCard, rng: RandomBytes): boolean =>
  attempt(() => newBoxKey(purposeOf(1, recipient, NO_HQC), recipient, rng)) !== undefined

/** Never throws. */
export function openGrant(keys: VaultKeys, inbox: Hex, post: Uint8Array): OpenedGrant | undefined {
  // The two generations differ in length, so the length alone selects the layout; `unseal` then
  // checks the magic.
  if (post.length !== GRANT_BYTES && post.length !== GRANT2_BYTES) return undefined
  const proof = attempt(() => unseal(post.length === GRANT_BYTES ? 1 : 2, keys, inbox, post))
  const opened = proof && readGrant(proof)
  // The name inside must be this vault's, too, not just the keys that opened the post.
  return opened?.grant.to === bytesToHex(keys.vaultId) ? opened : undefined
}

/**
 * Works on a fresh or a kept proof, without any secret key. Malformed JSON or a failed validation
 * gives `undefined`; the signature isn't checked until `verify` is called.
 */
export function readGrant(proof: GrantProof): OpenedGrant | undefined {
  return attempt(() => {
    const grant = parseJson(proof.body)
    validateGrant(grant)
    const verify = ({ vaultId, sigPublic }: VaultCard) =>
      bytesToHex(vaultId) === grant.from && suite.verify(sigPublic, signedMessage(proof), proof.signature)
    return { ...proof, grant, verify }
  })
}

/**
 * May throw on damaged input, which `openGrant` turns into `undefined`.
 */
function unseal(generation: 1 | 2, keys: VaultKeys, inbox: Hex, post: Uint8Array): GrantProof | undefined {
  const { magic, kem } = LAYOUTS[generation]
  if (!startsWith(post, head(magic))) return undefined
  const outer = new ByteReader(post.subarray(HEAD_BYTES), 'big')
  const sent = { oneTimePub: outer.bytes(X25519_BYTES), cipherText: outer.bytes(kem.cipherTextBytes) }
  // Must match the choice in `sealGrant`, or a different key comes out and the seal doesn't open.
  const [hqcPub, kemSecret] = generation === 2 ? [keys.hqcPub, keys.kem2Secret] : [NO_HQC, keys.kemSecret]
  const purpose = purposeOf(generation, keys, hqcPub)
  const key = openBoxKey(purpose, { x25519Priv: keys.x25519Priv, kemSecret }, sent)
  let inner: Uint8Array | undefined
  try {
    inner = openBytes(key, outer.bytes(outer.left), boundData(magic, inbox, sent))
    const reader = new ByteReader(inner, 'big')
    const [body, signature] = [reader.bytes(reader.u16()), reader.bytes(SIGNATURE_BYTES)]
    // The padding isn't signed, so anything but zeros in it is refused.
    if (!isZero(inner.subarray(reader.position))) return undefined
    return { generation, context: contextOf(purpose, sent), body, signature }
  } finally {
    // Runs on failure as well; `inner` is still undefined if the seal didn't open.
    wipe(key, inner)
  }
}

/**
 * Sender and recipient derive this separately, one from the card and the other from the keys. A
 * difference in the fingerprint or the HQC key gives another purpose.
 */
function purposeOf(generation: 1 | 2, recipient: VaultCard, hqcPub: Uint8Array): BoxPurpose {
  const bound = concatBytes(hexToBytes(cardFingerprint(recipient)), hqcPub)
  return { kem: LAYOUTS[generation].kem, label: `grant-key/${generation}`, bound }
}

/**
 * Hashing keeps the proof small: 32 bytes stand for the whole encapsulation.
 */
const contextOf = ({ bound }: BoxPurpose, { oneTimePub, cipherText }: Encapsulation) =>
  sha256(concatBytes(oneTimePub, cipherText, bound))

/**
 * The generation is in the label, so a signature for one layout doesn't verify for the other.
 */
const signedMessage = ({ generation, context, body }: Omit<GrantProof, 'signature'>) =>
  labelled(`grant/${generation}`, context, body)

/**
 * Authenticated with the sealed bytes, though not hidden by them. The inbox isn't written into the
 * post; the reader has to supply the same one.
 */
const boundData = (magic: string, inbox: Hex, { oneTimePub, cipherText }: Encapsulation) =>
  concatBytes(head(magic), hexToBytes(inbox), oneTimePub, cipherText)
