export type HandoverKind =
  | 'stakeAuthority'
  | 'stakeWithdraw'
  | 'stakeMove'
  | 'stakeLockup'
  /** Nobody can take the stake back for a time; `to` could end that. */
  | 'stakeLock'
  | 'nonceAuthority'
  | 'nonceWithdraw'

/** `authority` passes a power over the account `subject` on to `to`. What could not be read is undefined. */
export interface AuthorityChange {
  readonly kind: 'approve' | 'close' | 'setAuthority' | 'assign' | HandoverKind
  readonly subject: string | undefined
  readonly authority?: string | undefined
  readonly to?: string | undefined
}
