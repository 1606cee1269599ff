export interface ParseContext {
  readonly kind: 'evm' | 'solana'
  readonly evmChainId?: number | undefined
  readonly chainName: string
  /** `address` is "native" for the network's own coin. */
  readonly token: { readonly address: string; readonly decimals: number }
}

/** All sentences are in the user's language. */
export type PaymentRequestResult =
  | {
      readonly ok: true
      readonly to: string
      /** In whole tokens, exact. */
      readonly amount?: string
      /** What was left out of the request, or doesn't fit. */
      readonly notes: readonly string[]
      /** The request is for another network: the user has to say that this one is right. */
      readonly wrongChain?: true
    }
  | { readonly ok: false; readonly error: string }

export const refused = (error: string): PaymentRequestResult => ({ ok: false, error })

const DOMAIN = /^(?:[a-z0-9-]+\.)+[a-z]{2,}$/i

export const isDomainName = (text: string): boolean => DOMAIN.test(text)

/** Nothing for a broken escape. */
export function percentDecoded(text: string): string | undefined {
  try {
    return decodeURIComponent(text)
  } catch {
    return undefined
  }
}
