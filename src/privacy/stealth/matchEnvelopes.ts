/*
 * Goes through the envelopes of one block in order and collects the payments that the view's keys
 * recognise. Each payload is decoded, then matched, and only for a match is its metadata read. The
 * loop gives way to other work at intervals and may end there, with what it has found so far. A
 * caller that goes on later passes `stoppedAt` as `from` and keeps the earlier payments, as they
 * aren't found again.
 */
import { type StealthView, matchAnnouncement } from '#core/privacy/stealth/matchAnnouncement.ts'
import { decodeStealthMetadata } from '#core/privacy/stealth/stealthMetadata.ts'
import { decodeAnnouncement } from '#core/privacy/stealth/stealthRecords.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { pause } from '#lib/pause.ts'

import type { FoundStealthPayment } from './core/scanState.ts'

export interface Envelope {
  readonly payload: Hex
  readonly txHash: Hex
}

const YIELD_EVERY = 25

/** Lets the page breathe now and then, and ends there once `isOver`: `stoppedAt` is the envelope to go on with. */
export async function matchEnvelopes(
  view: StealthView,
  block: bigint,
  envelopes: readonly Envelope[],
  from: number,
  isOver: () => boolean,
): Promise<{ payments: readonly FoundStealthPayment[]; stoppedAt: number | undefined }> {
  const payments: FoundStealthPayment[] = []
  for (let at = from; at < envelopes.length; at++) {
    // Counted from `from`, not from zero: starting at 10, it pauses before 35 and 60. A call
    // therefore gets through 25 envelopes before it can be stopped, and repeated calls always
    // advance.
    if (at > from && (at - from) % YIELD_EVERY === 0) {
      await pause(0)
      // The envelope at `at` hasn't been looked at yet, so going on there neither skips nor
      // repeats one.
      if (isOver()) return { payments, stoppedAt: at }
    }
    const payment = paymentIn(view, block, envelopes[at] as Envelope)
    if (payment) payments.push(payment)
  }
  return { payments, stoppedAt: undefined }
}

function paymentIn(
  view: StealthView,
  block: bigint,
  { payload, txHash }: Envelope,
): FoundStealthPayment | undefined {
  const announcement = decodeAnnouncement(hexToBytes(payload))
  const match = announcement && matchAnnouncement(view, announcement)
  if (!match) return undefined
  const claimed = decodeStealthMetadata(announcement.metadata)
  return {
    announcement: payload,
    stealthAddress: match.stealthAddress,
    schemeId: announcement.schemeId,
    block,
    txHash,
    ...(claimed && { claimed }),
    seenAt: Date.now(),
  }
}
