// An identity's move to stronger suites: the new bundle, signed by the old keys and posted in the clear.

import { attempt } from '#lib/attempt.ts'
import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'

import { type MailBundle, encodeMailBundle, mailBundleHash, parseMailBundle } from './mailBundle.ts'
import {
  HASH_BYTES,
  MAIL_ENVELOPE_MAX,
  MAIL_KIND,
  MAIL_VERSION,
  isKind,
  labelled,
  readTime,
} from './mailFormat.ts'
import type { MailIdentity } from './mailIdentity.ts'
import type { RandomBytes } from './RandomBytes.ts'
import { requireMailSuites } from './suites/generations.ts'
import { sigSuiteById } from './suites/signatureSuites.ts'

/**
 * Returned only after the old key's signature has verified. `bundle` is the encoded form of
 * `identity`, and `bundleHash` is its hash.
 */
export interface UpgradeNotice {
  readonly identity: MailBundle
  readonly bundle: Uint8Array
  readonly bundleHash: Uint8Array
  /** Unix seconds. */
  readonly timestamp: number
}

export function buildUpgradeNotice(
  older: MailIdentity,
  newer: MailBundle,
  time: number,
  random: RandomBytes,
): Uint8Array {
  assertIsUpgrade(older, newer)
  const oldHash = mailBundleHash(encodeMailBundle(older))
  const bundle = encodeMailBundle(newer)
  // The signature covers both bundles through their hashes, so the signed text does not grow with
  // the new bundle.
  const signed = upgradeSignedText(time, oldHash, mailBundleHash(bundle))
  // Uses the old suite and key, since a reader who holds the old bundle can check just that.
  const signature = sigSuiteById(older.sigId).sign(older.sigSecret, signed, random)
  const notice = new ByteWriter('big')
    .u8(MAIL_VERSION)
    .u8(MAIL_KIND.upgrade)
    .u64(time)
    .bytes(oldHash)
    .u16(bundle.length)
    .bytes(bundle)
    .u16(signature.length)
    .bytes(signature)
    .done()
  // `parseUpgradeNotice` has the same limit and would return null for a longer notice.
  if (notice.length > MAIL_ENVELOPE_MAX) throw new Error('upgrade notice does not fit one mail payload')
  return notice
}

/** Null for anything but a notice that the owner of `oldBundle` signed: anybody can post under the topic. */
export function parseUpgradeNotice(notice: Uint8Array, oldBundle: Uint8Array): UpgradeNotice | null {
  if (!isKind(notice, 'upgrade') || notice.length > MAIL_ENVELOPE_MAX) return null
  // Skips the version and kind bytes. Errors from malformed fields or from the upgrade check end
  // as null here.
  return attempt(() => readNotice(new ByteReader(notice.subarray(2), 'big'), oldBundle)) ?? null
}

function readNotice(reader: ByteReader, oldBundle: Uint8Array): UpgradeNotice | null {
  const timestamp = readTime(reader)
  const oldHash = reader.bytes(HASH_BYTES)
  const bundle = reader.bytes(reader.u16())
  const signature = reader.bytes(reader.u16())
  reader.end()
  // The notice carries just the hash of the old bundle, so this ties it to the bundle the caller
  // supplied before that bundle's key is used.
  if (!equalBytes(oldHash, mailBundleHash(oldBundle))) return null
  const older = parseMailBundle(oldBundle)
  const identity = parseMailBundle(bundle)
  assertIsUpgrade(older, identity)
  const bundleHash = mailBundleHash(bundle)
  // Rebuilt from the received fields, so a change to the time or to either hash breaks the
  // signature.
  const signed = upgradeSignedText(timestamp, oldHash, bundleHash)
  return sigSuiteById(older.sigId).verify(older.sigPub, signed, signature)
    ? { identity, bundle, bundleHash, timestamp }
    : null
}

function upgradeSignedText(time: number, oldHash: Uint8Array, newHash: Uint8Array): Uint8Array {
  // `isInteger` also refuses NaN and infinities, and 2 ** 64 is exact as a number, so the bound is
  // sharp.
  if (!Number.isInteger(time) || time < 0 || time >= 2 ** 64) throw new Error('u64 out of range')
  return labelled('upgrade', toBigEndian(time, 8), oldHash, newHash)
}

function assertIsUpgrade(older: MailBundle, newer: MailBundle): void {
  if (!equalBytes(older.mailAddress, newer.mailAddress))
    throw new Error('both identities must share one mail address')
  // One changed id is enough: the KEM may move while the signature suite stays.
  if (older.kemId === newer.kemId && older.sigId === newer.sigId)
    throw new Error('the newer identity must be on a different suite')
  // The policy is applied to the newer suites alone; the older ones may be what the move leaves
  // behind.
  requireMailSuites(newer.kemId, newer.sigId)
}
