// Where payloads are filed. All users share 256 inbox buckets, and each one's bucket changes every UTC day, so a post
// says little about whom it is for.

import { sha256 } from '@noble/hashes/sha2.js'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'

import { assertMailAddress, labelled } from './mailFormat.ts'

const BUCKET_COUNT = 256
export const DAY_SECONDS = 86_400

export function mailDay(unixSeconds: number): number {
  return Math.floor(unixSeconds / DAY_SECONDS)
}

/** `x25519Pub` is that of the recipient's generation-1 bundle. */
export function mailBucketOf(x25519Pub: Uint8Array, day: number): number {
  return hkdfSha256(x25519Pub, { info: labelled(`bucket/${day}`), length: 1 })[0] ?? 0
}

export function mailBucketId(bucket: number): Hex {
  if (!Number.isInteger(bucket) || bucket < 0 || bucket >= BUCKET_COUNT)
    throw new Error('bucket out of range')
  return bytesTo0x(toBigEndian(bucket, 32))
}

/** After so many days nearly every bucket has had its turn. */
const DAYS_OF_ALL_BUCKETS = 1024

/** The buckets from today's back to the day before `sinceDay`: a message that was signed before midnight may land after it. */
export function mailRecentTopics(x25519Pub: Uint8Array, unixSeconds: number, sinceDay = Infinity): Hex[] {
  const today = mailDay(unixSeconds)
  const length = Math.max(0, today - sinceDay) + 2
  if (length > DAYS_OF_ALL_BUCKETS) return allMailTopics()
  return [...new Set(Array.from({ length }, (_, ago) => mailBucketId(mailBucketOf(x25519Pub, today - ago))))]
}

export function allMailTopics(): Hex[] {
  return Array.from({ length: BUCKET_COUNT }, (_, bucket) => mailBucketId(bucket))
}

/** The top bit keeps it apart from the inbox buckets, whose first byte is zero. */
export function mailUpgradeTopic(mailAddress: Uint8Array): Hex {
  assertMailAddress(mailAddress)
  const topic = sha256(labelled('upgrade-topic', mailAddress))
  topic[0] = (topic[0] ?? 0) | 0x80
  return bytesTo0x(topic)
}
