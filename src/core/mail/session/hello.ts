// The first envelope to somebody of whom only the published bundle is known. X25519 and the KEM together hide sender,
// recipient and text; the sender's signature is sealed inside, and is checked only once their bundle has been fetched.
// A hello has no forward secrecy: the recipient's long-term keys open it at any later time.

import { x25519 } from '@noble/curves/ed25519.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { helloPaddedBytes, mailEnvelopeBytes, needsCompanion } from '#core/mail/envelopeSizes.ts'
import { type MailBundle, encodeMailBundle, mailBundleHash } from '#core/mail/mailBundle.ts'
import {
  ADDRESS_BYTES,
  HASH_BYTES,
  MAIL_ENVELOPE_MAX,
  MAIL_KIND,
  MAIL_VERSION,
  VIEW_TAG_BYTES,
  X25519_BYTES,
  isKind,
  labelled,
  readTime,
} from '#core/mail/mailFormat.ts'
import type { MailIdentity } from '#core/mail/mailIdentity.ts'
import { openPadded, sealPadded } from '#core/mail/padding.ts'
import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { type MailGeneration, generationOfKem, requireMailSuites } from '#core/mail/suites/generations.ts'
import { kemSuiteById } from '#core/mail/suites/kemSuites.ts'
import { sigSuiteById } from '#core/mail/suites/signatureSuites.ts'
import { attempt } from '#lib/attempt.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { UserError } from '#lib/UserError.ts'

import { type HelloKeys, type SessionKeys, helloKeys, sessionSchedule } from './keySchedule.ts'

export interface HelloContent {
  /** Where the recipient finds the sender's keys: the block of the bundle or, in generation 2, of the upgrade notice. */
  readonly senderBundleBlock: bigint
  /** Unix seconds. */
  readonly timestamp: number
  readonly body: Uint8Array
}

export interface SealedHello {
  readonly envelope: Uint8Array
  /** Carries a signature that has no room in the envelope. It goes into the same transaction and bucket. */
  readonly companion: Uint8Array | null
  readonly viewTag: Uint8Array
  readonly keys: SessionKeys
}

/** What a hello claims. Nothing in it is proven before `signature` has been verified over `signed`. */
export interface OpenedHello extends HelloContent {
  readonly senderMailAddress: Uint8Array
  readonly senderBundleHash: Uint8Array
  readonly kemId: number
  readonly sigId: number
  readonly signed: Uint8Array
  readonly signature: Uint8Array
  readonly keys: SessionKeys
}

export function sealHello(
  sender: MailIdentity,
  recipient: MailBundle,
  content: HelloContent,
  random: RandomBytes,
): SealedHello {
  if (sender.kemId !== recipient.kemId)
    throw new Error(`recipient bundle is kem ${recipient.kemId}, sender is kem ${sender.kemId}`)
  const kem = kemSuiteById(recipient.kemId)
  const sig = sigSuiteById(sender.sigId)
  const { senderBundleBlock, timestamp, body } = content
  if (recipient.kemPub.length !== kem.publicKeyBytes)
    throw new Error('recipient KEM public key has the wrong size')
  const size = mailEnvelopeBytes(kem, sig, body.length)
  if (size > MAIL_ENVELOPE_MAX)
    throw new UserError(`this first message is too long for one mail payload (${size} bytes)`)

  const oneTimePriv = random(X25519_BYTES)
  const oneTimePub = x25519.getPublicKey(oneTimePriv)
  const xShared = x25519.getSharedSecret(oneTimePriv, recipient.x25519Pub)
  wipe(oneTimePriv)
  const { cipherText, sharedSecret } = kem.encapsulate(recipient.kemPub, random)
  const keys = helloKeys(xShared, sharedSecret, oneTimePub, cipherText, recipient)
  try {
    if (cipherText.length !== kem.cipherTextBytes) throw new Error('KEM ciphertext has the wrong size')
    const head = concatBytes(
      Uint8Array.of(MAIL_VERSION, MAIL_KIND.hello, kem.id, sig.id),
      oneTimePub,
      cipherText,
    )
    const prefix = new ByteWriter('big')
      .bytes(sender.mailAddress)
      .bytes(mailBundleHash(encodeMailBundle(sender)))
      .u64(senderBundleBlock)
      .u64(timestamp)
      .done()
    const signature = sig.sign(sender.sigSecret, helloSignedText(head, recipient, prefix, body), random)
    if (signature.length !== sig.signatureBytes) throw new Error('signature has the wrong size')

    const hasCompanion = needsCompanion(kem, sig)
    const inline = hasCompanion ? new Uint8Array() : signature
    const plaintext = new ByteWriter('big').bytes(prefix).u16(inline.length).bytes(inline).bytes(body).done()
    const clear = concatBytes(head, keys.viewTag)
    const envelope = concatBytes(
      clear,
      sealPadded(keys.aeadKey, plaintext, clear, random, helloPaddedBytes(kem, sig, body.length)),
    )
    return {
      envelope,
      companion: hasCompanion ? sealCompanion(keys, envelope, signature, random) : null,
      viewTag: Uint8Array.from(keys.viewTag),
      keys: sessionSchedule(keys.rootSecret, keys.sessionIdInput),
    }
  } finally {
    wipe(...Object.values(keys))
  }
}

/** Null for whatever is not a whole hello to this identity. `others` are searched for its companion. */
export function openHello(
  envelope: Uint8Array,
  identity: MailIdentity,
  others: readonly Uint8Array[],
): OpenedHello | null {
  return withKeysOf(envelope, identity, ({ head, sigId, clear, sealed }, keys) => {
    requireMailSuites(identity.kemId, sigId)
    const plaintext = openPadded(keys.aeadKey, sealed, clear)
    const reader = new ByteReader(plaintext, 'big')
    const claims = {
      senderMailAddress: reader.bytes(ADDRESS_BYTES),
      senderBundleHash: reader.bytes(HASH_BYTES),
      senderBundleBlock: reader.u64(),
      timestamp: readTime(reader),
    }
    const prefix = plaintext.subarray(0, reader.position)
    const inline = reader.bytes(reader.u16())
    const body = reader.bytes(reader.left)
    const signature = inline.length > 0 ? inline : findCompanion(keys, envelope, others)
    if (signature?.length !== sigSuiteById(sigId).signatureBytes) return null
    return {
      ...claims,
      body,
      kemId: identity.kemId,
      sigId,
      signed: helloSignedText(head, identity, prefix, body),
      signature,
      keys: sessionSchedule(keys.rootSecret, keys.sessionIdInput),
    }
  })
}

/** Drops all but one in 65,536 foreign hellos after one key agreement, without decrypting. */
export function helloTagMatches(envelope: Uint8Array, identity: MailIdentity): boolean {
  return withKeysOf(envelope, identity, () => true) ?? false
}

/** The generation of the identity that a hello is addressed to. */
export function helloGeneration(envelope: Uint8Array): MailGeneration | null {
  return isKind(envelope, 'hello') && envelope.length >= 4 ? generationOfKem(envelope[2]) : null
}

type HelloEnvelope = ReturnType<typeof parseHelloEnvelope>

function parseHelloEnvelope(envelope: Uint8Array) {
  const reader = new ByteReader(envelope, 'big')
  reader.bytes(2)
  const kem = kemSuiteById(reader.u8())
  const sigId = reader.u8()
  const oneTimePub = reader.bytes(X25519_BYTES)
  const cipherText = reader.bytes(kem.cipherTextBytes)
  const head = envelope.subarray(0, reader.position)
  const viewTag = reader.bytes(VIEW_TAG_BYTES)
  const clear = envelope.subarray(0, reader.position)
  return {
    kem,
    sigId,
    oneTimePub,
    cipherText,
    head,
    viewTag,
    clear,
    sealed: envelope.subarray(reader.position),
  }
}

/** Lends the keys of a hello whose view tag is the identity's. Null when it is not, or when anything throws. */
function withKeysOf<Result>(
  envelope: Uint8Array,
  identity: MailIdentity,
  work: (hello: HelloEnvelope, keys: HelloKeys) => Result,
): Result | null {
  if (!isKind(envelope, 'hello') || envelope[2] !== identity.kemId) return null
  let keys: HelloKeys | undefined
  try {
    const hello = parseHelloEnvelope(envelope)
    const xShared = x25519.getSharedSecret(identity.x25519Priv, hello.oneTimePub)
    const kemShared = hello.kem.decapsulate(hello.cipherText, identity.kemSecret)
    keys = helloKeys(xShared, kemShared, hello.oneTimePub, hello.cipherText, identity)
    return equalBytes(keys.viewTag, hello.viewTag) ? work(hello, keys) : null
  } catch {
    return null
  } finally {
    if (keys) wipe(...Object.values(keys))
  }
}

/** Names the recipient, so that nobody can pass a hello they received on to a third person as if it were for them. */
function helloSignedText(
  head: Uint8Array,
  recipient: MailBundle,
  prefix: Uint8Array,
  body: Uint8Array,
): Uint8Array {
  return labelled(
    'hello-sig',
    head,
    recipient.mailAddress,
    recipient.x25519Pub,
    recipient.kemPub,
    prefix,
    body,
  )
}

function sealCompanion(
  keys: HelloKeys,
  envelope: Uint8Array,
  signature: Uint8Array,
  random: RandomBytes,
): Uint8Array {
  const head = companionHead(keys)
  return concatBytes(
    head,
    sealPadded(keys.signatureKey, signature, concatBytes(head, sha256(envelope)), random),
  )
}

function findCompanion(
  keys: HelloKeys,
  envelope: Uint8Array,
  others: readonly Uint8Array[],
): Uint8Array | undefined {
  const head = companionHead(keys)
  const bound = concatBytes(head, sha256(envelope))
  return others
    .filter((other) => equalBytes(other.subarray(0, head.length), head))
    .map((other) => attempt(() => openPadded(keys.signatureKey, other.subarray(head.length), bound)))
    .find((signature) => signature !== undefined)
}

function companionHead({ signatureTag }: HelloKeys): Uint8Array {
  return concatBytes(Uint8Array.of(MAIL_VERSION, MAIL_KIND.companion), signatureTag)
}
