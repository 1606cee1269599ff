// What a scan for private payments remembers of an account, and how its parts change it. Pure: the clock is handed in.

import type { BlockMark } from '#core/mail/blockMarks.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { knownToken } from './knownTokens.ts'

export interface StealthScanState {
  /** How many entries of the announcements' block list are done. */
  readonly cursor: number
  /** The next envelope in the block at the cursor, when the last run stopped inside it. */
  readonly logOffset?: number
  /** Entries that are done, the last one always among them, as they stood in that list. */
  readonly marks?: readonly BlockMark[]
  /** Blocks that couldn't be read, as decimal text. */
  readonly quarantine?: readonly string[]
  readonly found: readonly FoundStealthPayment[]
}

export interface FoundStealthPayment {
  /** The record as it was posted. The key ring makes the one-time key from it, so losing it loses the money. */
  readonly announcement: Hex
  readonly stealthAddress: Hex
  readonly schemeId: bigint
  readonly block: bigint
  readonly txHash: Hex
  /** The payer's word. */
  readonly claimed?: { readonly token: 'native' | Hex; readonly amount: bigint }
  readonly seenAt: number
  /** Since when it holds nothing. */
  readonly emptySince?: number
  /** By the moved token's address in lower case, or "native": the move's hash. */
  readonly swept?: Readonly<Record<string, Hex>>
}

export type ScanProgress = Omit<StealthScanState, 'found'>

/** Everything that is stored stays as it is, and what is new joins it. */
export function withProgress(
  stored: StealthScanState,
  progress: ScanProgress,
  more: readonly FoundStealthPayment[],
): StealthScanState {
  const known = new Set(stored.found.map(({ stealthAddress }) => stealthAddress))
  return {
    ...progress,
    found: [...stored.found, ...more.filter(({ stealthAddress }) => !known.has(stealthAddress))],
  }
}

const HOUR_MS = 3_600_000
const FORGET_AFTER_MS = 168 * HOUR_MS

/** The payment after a look at its address; nothing once it has been empty for a week. */
export function afterLook(
  found: FoundStealthPayment,
  isEmpty: boolean,
  now: number,
): FoundStealthPayment | undefined {
  const { emptySince, ...rest } = found
  if (!isEmpty) return emptySince === undefined ? found : rest
  // The money comes after its announcement. Counted as empty before that, one wrong answer later would lose it.
  if (!found.swept && now - found.seenAt < HOUR_MS) return found
  if (emptySince === undefined) return { ...found, emptySince: now }
  return now - emptySince > FORGET_AFTER_MS ? undefined : found
}

/** It may hold a token that isn't looked for here, so its MON stays to pay for moving that. */
export function claimsUnknownToken({ claimed }: Pick<FoundStealthPayment, 'claimed'>): boolean {
  return claimed !== undefined && claimed.token !== 'native' && !knownToken(claimed.token)
}
