import type { Unread } from './classify/classification.ts'

export type RefusalReason =
  | 'hiddenProgram'
  | 'tokenUnreadable'
  | 'delegateAuthority'
  | 'closesToOther'
  | 'unknownTokenIx'
  | 'durableNonce'
  | 'systemUnreadable'
  | 'unexpectedSystem'
  | 'feeForm'
  | 'platformFee'
  | 'outputNotYours'
  | 'ataNotYours'
  | 'feeTooBig'
  | 'spendsMore'
  | 'paysLess'
  | 'unknown'

interface Details {
  /** Of "platformFee". */
  readonly pct?: number
  /** Of "unknown". */
  readonly what?: Unread
}

/** The guard's "no" to a transaction, as data: `wording.ts` makes the person's error of it. */
export class GuardRefusal extends Error {
  override readonly name = 'GuardRefusal'
  readonly reason: RefusalReason
  readonly details: Details

  constructor(reason: RefusalReason, details: Details = {}) {
    super(reason)
    this.reason = reason
    this.details = details
  }
}
