import { bucketBlocks, envelopePayloadsAt } from '#chains/mail/mailBuckets.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { bytesTo0x, type Hex } from '#lib/encoding/hex.ts'

import { pairBucket, pairFingerprint } from './core/pairQr.ts'
import { type OpenedEnvelope, openPairEnvelope, type PairSession } from './pairEnvelope.ts'

const PAIR_MAX_BLOCKS = 16

/** A wallet that somebody sealed for this pairing. */
export interface PairOffer extends OpenedEnvelope {
  /** The address of its first account. */
  readonly address: string
  /** Equal for equal content, however often it was sealed. */
  readonly digest: Hex
  readonly fingerprint: readonly string[]
}

type Previewer = Pick<KeyringCalls, 'previewPortable'>

/** Each payload is tried once. In the order of their arrival. */
const tried = new WeakMap<PairSession, Map<Hex, Promise<PairOffer | undefined>>>()

/** Every wallet seen so far. "crowded": the bucket may hold more, and whoever filled it may be hiding the true one. */
export async function scanPairBucket(
  session: PairSession,
  keyring: Previewer,
): Promise<PairOffer[] | 'crowded'> {
  const seen = tried.get(session) ?? new Map<Hex, Promise<PairOffer | undefined>>()
  tried.set(session, seen)
  const bucket = pairBucket(session.sid)
  const blocks = await bucketBlocks(bucket, 0, PAIR_MAX_BLOCKS)
  if (blocks.length === PAIR_MAX_BLOCKS) return 'crowded'
  for (const block of blocks)
    for (const payload of await envelopePayloadsAt(bucket, block))
      if (!seen.has(payload)) seen.set(payload, offerIn(payload, session, keyring))
  const offers = (await Promise.all(seen.values())).filter((offer) => offer !== undefined)
  return offers.filter((offer, at) => offers.findIndex(({ digest }) => digest === offer.digest) === at)
}

async function offerIn(
  payload: Hex,
  session: PairSession,
  keyring: Previewer,
): Promise<PairOffer | undefined> {
  try {
    const opened = openPairEnvelope(session, payload)
    const { sealed, key, aad } = opened
    const { address, digest } = await keyring.previewPortable(sealed, key, aad, bytesTo0x(session.sid))
    return { ...opened, address, digest, fingerprint: pairFingerprint(session.qr, address) }
  } catch {
    // Anybody can post anything into a bucket.
    return undefined
  }
}
