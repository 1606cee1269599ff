export interface RouteRun {
  /** Whose route is being tried; it changes with each fallback. */
  readonly provider: string
  readonly legs: readonly RouteLeg[]
  readonly fallbacks?: readonly { readonly from: string; readonly to: string; readonly reason: string }[]
}

export interface RouteLeg {
  /** In English, in one of the shapes that `localizeLegLabel` translates. */
  readonly label: string
  readonly status: 'pending' | 'signing' | 'broadcasting' | 'confirming' | 'done' | 'error' | 'skipped'
  readonly hash?: string | undefined
  readonly explorer?: string | undefined
  /** A sentence for the person, never a node's own text. */
  readonly error?: string | undefined
  /** A sentence on why a Solana transaction was signed without a simulation. */
  readonly note?: string | undefined
  /** Sent, and nobody knows what became of it. */
  readonly unconfirmed?: true | undefined
}

export const SWAP_LABEL = 'Swap / bridge'

/** The route's own transaction: the only leg that spends the input. */
export const isSwapLeg = ({ label }: RouteLeg): boolean => label.startsWith(SWAP_LABEL)

export const isFeeLeg = ({ label }: RouteLeg): boolean => label.startsWith('ZELVAR fee')
