export type RequestKind =
  /** Not a method that the policy weighs. */
  | 'none'
  | 'connect'
  /** Readable text. */
  | 'message'
  /** Typed data of a known harmless shape. */
  | 'typed'
  /** Typed data that can't be proven harmless. */
  | 'signature'
  /** Any grant of power by signature or call, and whatever can't be read. */
  | 'firewall'
  /** EIP-7702 and its kin. */
  | 'delegation'
  /** A bounded token approval in a transaction. */
  | 'approval'
  | 'tx'

export interface RequestClass {
  readonly kind: RequestKind
  /** In the person's language. */
  readonly why?: string
  /** What an `approval` allows; the token in lower case, empty when the call has no target. */
  readonly allowance?: { readonly token: string; readonly spender: string; readonly amount: bigint }
  /** The chain id on which typed data is valid. */
  readonly domainChainId?: number
}

export const firewall = (why: string): RequestClass => ({ kind: 'firewall', why })
