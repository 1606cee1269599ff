/*
 * Derives the list of this device's own payments from the held packets, with one state for each.
 * What the device learned itself, the `outcome`, decides first; then the best receipt heard for
 * the hash; with neither, the payment is 'carrying'. Nothing is stored here, so the list is as
 * current as the `held` that is passed in.
 */
import type { Hex } from '#lib/encoding/hex.ts'
import { type Held, bestReceiptStatus, isExpired } from '#mesh/core/heldPackets.ts'
import { linkOfCode } from '#mesh/meshCode.ts'

const SEEN = { 1: 'sent', 2: 'confirmed', 3: 'reverted', 4: 'refused' } as const
const HEARD = { 1: 'relay-sent', 2: 'relay-confirmed', 3: 'relay-problem', 4: 'relay-problem' } as const

/** Those with "relay-" come from unsigned receipts: hearsay, never the end of a payment. */
export type OwnState = (typeof SEEN)[keyof typeof SEEN] | (typeof HEARD)[keyof typeof HEARD] | 'carrying'

export interface OwnMeshPayment {
  readonly hash: Hex
  readonly from: Hex | undefined
  readonly nonce: number | undefined
  readonly at: number
  readonly state: OwnState
  /** The share link. */
  readonly text: string
  readonly windowPassed: boolean
}

export const isFinalState = (state: OwnState) => ['confirmed', 'reverted', 'refused'].includes(state)

/** This device hasn't reached the network with it yet. */
export const isTravelling = (state: OwnState) => state !== 'sent' && !isFinalState(state)

/** The newest first. */
export function ownPayments(held: Held, nowMs: number): OwnMeshPayment[] {
  const rows = held
    .filter(({ mine }) => mine)
    .map((entry): OwnMeshPayment => {
      const { txHash: hash, from, nonce, receivedAt: at, outcome, packet } = entry
      // Searches all of `held` and not only the rows that are `mine`, because receipts are held
      // with `mine` false.
      const heard = bestReceiptStatus(held, hash)
      // With outcome 1 and a heard 2 the state is 'sent', not 'relay-confirmed'. With no outcome
      // and a heard 3 it is 'relay-problem'.
      const state = outcome ? SEEN[outcome] : heard ? HEARD[heard] : 'carrying'
      return { hash, from, nonce, at, state, text: linkOfCode(packet), windowPassed: isExpired(entry, nowMs) }
    })
  return rows.toSorted((a, b) => b.at - a.at)
}
