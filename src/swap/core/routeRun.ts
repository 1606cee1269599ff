/** One execution of a route, with every step of every attempt. A stored format. */
export interface RouteRun {
  readonly id: string
  /** Milliseconds since 1970. */
  readonly createdAt: number
  /** Missing in earlier versions' records. */
  readonly accountId?: string
  /** Of the route that is being tried; it changes with each fallback. */
  readonly provider: string
  readonly fromChainId: string
  readonly legs: readonly RouteLeg[]
  readonly fallbacks?: readonly { readonly from: string; readonly to: string; readonly reason: string }[]
  /** What the swap history is to say of it, kept here for whichever page learns how it ended. */
  readonly swap?: SwapMeta & { readonly toChainId: string }
}

/** Amounts are whole tokens. */
export interface SwapMeta {
  readonly inSymbol: string
  readonly outSymbol: string
  readonly inAmount?: number
  readonly outAmount?: number
  readonly usdValue?: number
}

export interface RouteLeg {
  /** In English, in one of the shapes that `localizeLegLabel` translates. */
  readonly label: string
  readonly status: 'pending' | 'signing' | 'broadcasting' | 'confirming' | 'done' | 'error' | 'skipped'
  readonly hash?: string | undefined
  readonly explorer?: string | undefined
  /** A sentence for the person, never a node's own text. */
  readonly error?: string | undefined
  /** Why a Solana transaction was signed without a simulation. */
  readonly note?: string | undefined
  /** Sent, and nobody knows what became of it. */
  readonly unconfirmed?: true | undefined
}

export const SWAP_LABEL = 'Swap / bridge'

/** The route's own transaction: the only leg that spends the input. */
export const isSwapLeg = ({ label }: RouteLeg): boolean => label.startsWith(SWAP_LABEL)

export const isFeeLeg = ({ label }: RouteLeg): boolean => label.startsWith('ZELVAR fee')

export function isInFlight({ legs }: RouteRun): boolean {
  return legs.some(({ status, unconfirmed }) => unconfirmed || !['done', 'error', 'skipped'].includes(status))
}
