export interface PayPrefill {
  /** A chain's id or name. */
  readonly chain?: string | undefined
  readonly to?: string | undefined
  readonly amount?: string | undefined
  readonly memo?: string | undefined
  /** The symbol of what a link carries. */
  readonly token?: string | undefined
}
