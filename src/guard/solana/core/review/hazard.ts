import type { AuthorityChange } from './authorityChange.ts'

type Handover = Exclude<AuthorityChange['kind'], 'assign' | 'close'>

/** What a transaction does against the wallet, beside taking amounts. */
export interface Hazard {
  readonly is:
    | 'hiddenProgram'
    | 'unresolved'
    | 'unreadable'
    | 'confidential'
    | 'assign'
    | 'handsWallet'
    | 'rewrites'
    | 'wsolClose'
    | 'close'
    | 'closeControlled'
    | 'newOwner'
    | 'closeAuthority'
    | 'createdDelegate'
    | 'createdClose'
    | Handover
    /** Of the account `subject`. */
    | `${Handover}Of`
  /** The account in danger, and who gets a power over it or what is in it. */
  readonly subject?: string | undefined
  readonly to?: string | undefined
}
