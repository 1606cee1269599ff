/*
 * Converts mail bundles between objects and bytes, and derives from the bytes the hash, the
 * self-signature check, the safety number and the inbox bucket. Every path that needs a field goes
 * through `parseMailBundle`, which throws on bad input; only `verifySelfSignedBundle` turns that
 * into null. Hashes and signatures cover the encoded bytes under a label of their own, so the
 * field order is part of what they commit to.
 */
import { sha256 } from '@noble/hashes/sha2.js'

import { attempt } from '#lib/attempt.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'

import { mailBucketId, mailBucketOf, mailDay } from './buckets.ts'
import { ADDRESS_BYTES, MAIL_VERSION, X25519_BYTES, labelled } from './mailFormat.ts'
import { kemSuiteById } from './suites/kemSuites.ts'
import { type HybridKey, sigSuiteById } from './suites/signatureSuites.ts'

/**
 * `kemId` fixes the length of `kemPub`, and `sigId` that of `sigPub.pq`. Parsing enforces this,
 * encoding does not.
 */
export interface MailBundle {
  readonly mailAddress: Uint8Array
  readonly kemId: number
  readonly sigId: number
  readonly x25519Pub: Uint8Array
  readonly kemPub: Uint8Array
  readonly sigPub: HybridKey
}

/** With both post-quantum keys empty. */
const LEAST_BUNDLE_BYTES = 91

/**
 * The order of the fields must match `readFields`. Only the two post-quantum keys carry a length,
 * as their size depends on the suite.
 */
export function encodeMailBundle({
  kemId,
  sigId,
  mailAddress,
  x25519Pub,
  kemPub,
  sigPub,
}: MailBundle): Uint8Array {
  return new ByteWriter('big')
    .u8(MAIL_VERSION)
    .u8(kemId)
    .u8(sigId)
    .bytes(mailAddress)
    .bytes(x25519Pub)
    .bytes(sigPub.ed)
    .u16(kemPub.length)
    .bytes(kemPub)
    .u16(sigPub.pq.length)
    .bytes(sigPub.pq)
    .done()
}

/** Checks the form only: neither the self-signature nor the suite policy. */
export function parseMailBundle(bytes: Uint8Array): MailBundle {
  if (bytes.length < LEAST_BUNDLE_BYTES) throw new Error('bundle too short')
  if (bytes[0] !== MAIL_VERSION) throw new Error(`unknown bundle version ${bytes[0]}`)
  // Starts after the version byte. Running out of bytes and having some left over both end in the
  // same error below.
  const bundle = attempt(() => readFields(new ByteReader(bytes.subarray(1), 'big')))
  if (!bundle) throw new Error('bundle has trailing bytes')
  // An unknown suite id throws here, before its key size is compared.
  const kem = kemSuiteById(bundle.kemId)
  const sig = sigSuiteById(bundle.sigId)
  if (bundle.kemPub.length !== kem.publicKeyBytes) throw new Error('bundle KEM public key has the wrong size')
  if (bundle.sigPub.pq.length !== sig.pqPublicKeyBytes)
    throw new Error('bundle signature public key has the wrong size')
  return bundle
}

function readFields(reader: ByteReader): MailBundle {
  const kemId = reader.u8()
  const sigId = reader.u8()
  const mailAddress = reader.bytes(ADDRESS_BYTES)
  const x25519Pub = reader.bytes(X25519_BYTES)
  const ed = reader.bytes(32)
  const kemPub = reader.bytes(reader.u16())
  const pq = reader.bytes(reader.u16())
  // Refuses leftover bytes, so that nothing can be appended to a bundle and still parse.
  reader.end()
  return { mailAddress, kemId, sigId, x25519Pub, kemPub, sigPub: { pq, ed } }
}

/** The fingerprint on chain and in contact cards. */
export function mailBundleHash(bundle: Uint8Array): Uint8Array {
  return sha256(labelled('bundle', bundle))
}

export function selfSignedText(bundle: Uint8Array): Uint8Array {
  return labelled('bundle-selfsig', bundle)
}

/** Shows that the publisher holds the signing keys. The caller still compares `mailAddress` with the publisher's. */
export function verifySelfSignedBundle(bytes: Uint8Array, selfSig: Uint8Array): MailBundle | null {
  const bundle = attempt(() => parseMailBundle(bytes))
  // Checks the bytes as received, not a new encoding of the parsed fields. The suite lookup cannot
  // fail here, because parsing has already made it.
  return bundle && sigSuiteById(bundle.sigId).verifyProof(bundle.sigPub, selfSignedText(bytes), selfSig)
    ? bundle
    : null
}

/** Twelve groups of five digits that two people compare; the same from both sides. */
export function mailSafetyNumber(bundleA: Uint8Array, bundleB: Uint8Array): string {
  // Sorting the hashes makes the result independent of which side is passed first.
  const hashes = [bundleA, bundleB]
    .map(mailBundleHash)
    .toSorted((a, b) => (fromBigEndian(a) < fromBigEndian(b) ? -1 : 1))
  // A 256-bit number has at most 78 decimal digits; padding keeps leading zeros, so the groups
  // always start at the same digit. The twelve groups take the first 60.
  const digits = String(fromBigEndian(sha256(labelled('safety', ...hashes)))).padStart(78, '0')
  return Array.from({ length: 12 }, (_, group) => digits.slice(5 * group, 5 * group + 5)).join(' ')
}

export function mailBundleX25519(bundleHex: string): Uint8Array {
  return parseMailBundle(hexToBytes(bundleHex)).x25519Pub
}

/** The bucket into which mail for the bundle's owner goes at that time. */
export function mailInboxTopic(bundleHex: string, unixSeconds: number): Hex {
  // Depends on the bundle only through its X25519 key, so bundles that share this key share the
  // bucket on a given day. A malformed bundle throws.
  return mailBucketId(mailBucketOf(mailBundleX25519(bundleHex), mailDay(unixSeconds)))
}
