/*
 * Derives the three key pairs of a mail identity from one seed by HKDF-SHA256, with no other
 * randomness, so the seed, the address and the two suites are what it takes to derive them again.
 * The resulting record then signs its own public half, which serves as the bundle's
 * self-signature. Its holder wipes it last, since signing needs the secrets.
 */
import { x25519 } from '@noble/curves/ed25519.js'

import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'

import { type MailBundle, encodeMailBundle, selfSignedText } from './mailBundle.ts'
import { assertMailAddress } from './mailFormat.ts'
import type { RandomBytes } from './RandomBytes.ts'
import type { KemSuite } from './suites/KemSuite.ts'
import { type HybridKey, type SignatureSuite, sigSuiteById } from './suites/signatureSuites.ts'

/** A bundle with its secrets. It never leaves the signing worker. */
export interface MailIdentity extends MailBundle {
  readonly x25519Priv: Uint8Array
  readonly kemSecret: Uint8Array
  readonly sigSecret: HybridKey
}

const MAIL_IDENTITY_SALT = 'dizezo-vand/q7/ambience'

export function deriveMailIdentity(
  mailSeed: Uint8Array,
  mailAddress: Uint8Array,
  kem: KemSuite,
  sig: SignatureSuite,
): MailIdentity {
  if (mailSeed.length < 32) throw new Error('mail seed too short')
  assertMailAddress(mailAddress)
  const derive = (info: string, length: number) =>
    hkdfSha256(mailSeed, { salt: MAIL_IDENTITY_SALT, info, length })
  const x25519Priv = derive('x25519', 32)
  // The suite id is part of `info`, so another KEM gets an unrelated seed while the X25519 key
  // stays the same. A suite with `seedBytes` 0 still gets 32 bytes.
  const kemSeed = derive(`kem/${kem.id}`, kem.seedBytes || 32)
  const pqSeed = derive(`sig/${sig.name}`, sig.pqSeedBytes)
  const edSecret = derive('sig/ed25519', 32)
  const kemKeys = kem.keygen(kemSeed)
  const sigKeys = sig.keygen(pqSeed, edSecret)
  // Only the keygen inputs go here: `x25519Priv` is handed out in the record, and `mailSeed`
  // remains the caller's.
  wipe(kemSeed, pqSeed, edSecret)
  return {
    mailAddress,
    kemId: kem.id,
    sigId: sig.id,
    x25519Priv,
    x25519Pub: x25519.getPublicKey(x25519Priv),
    kemPub: kemKeys.publicKey,
    kemSecret: kemKeys.secretKey,
    sigPub: sigKeys.publicKey,
    sigSecret: sigKeys.secretKey,
  }
}

export function mailBundleSelfSignature(identity: MailIdentity, random: RandomBytes): Uint8Array {
  return sigSuiteById(identity.sigId).prove(
    identity.sigSecret,
    selfSignedText(encodeMailBundle(identity)),
    random,
  )
}

export function wipeMailIdentity({ x25519Priv, kemSecret, sigSecret }: MailIdentity): void {
  wipe(x25519Priv, kemSecret, sigSecret.pq, sigSecret.ed)
}
