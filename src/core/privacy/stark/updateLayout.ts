// Where an update's values stand in its trace: sixteen hashes below one another, each with one Poseidon2 round in a row,
// and beside them what is the same for all hashes.

import { P2_ROUNDS } from '#core/privacy/poseidon2/poseidon2Constants.ts'

export const TRACE_ROWS = 1024
export const AMOUNT_BITS = 120

/** The hashes in their order. Eight pending entries begin at `PENDING`; two unused blocks follow `NEW`. */
export const BLOCK = { TAG: 0, OLD: 1, PENDING: 2, NOTE: 10, PAD: 11, BLIND: 12, NEW: 13 } as const
export const firstRow = (block: number): number => block * P2_ROUNDS
export const lastRow = (block: number): number => firstRow(block) + P2_ROUNDS - 1

/** Both amounts are taken apart bit by bit, the sent one beside its note. */
export const SENT_RANGE = firstRow(BLOCK.NOTE)
export const BALANCE_RANGE = firstRow(BLOCK.BLIND)

/** Trace columns; the four lanes of the hash come first. */
export const TRACE = {
  /** The secret. */
  K: 4,
  /** The balance as it runs through the blocks. */
  A: 5,
  /** What is sent. */
  V: 6,
  BIT: 7,
  /** The bits so far. */
  RC: 8,
} as const
export const TRACE_WIDTH = 9

/**
 * Public columns. A gate G… is 1 where its constraint holds, and the P… of the same letter is the value that it demands:
 * G0 to G3 of a hash's input lanes, GO of its output.
 */
export const PUBLIC = {
  RC0: 0,
  FULL: 4,
  NOT_LAST: 5,
  G3: 6,
  PV3: 7,
  G2: 8,
  PV2: 9,
  G1: 10,
  PV1: 11,
  GE: 12,
  PVE: 13,
  GK: 14,
  GA: 15,
  GV: 16,
  GO: 17,
  PVO: 18,
  GP: 19,
  PVP: 20,
  GL: 21,
  CAM1: 22,
  CI: 23,
  CW: 24,
  RS: 25,
  RST: 26,
  REV: 27,
  REA: 28,
} as const
export const PUBLIC_WIDTH = 29
