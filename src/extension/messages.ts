import type { DappRpcError, ProviderCall, ProviderEvent } from '#guard/core/routeSiteCall.ts'

/** Names of the window events between the providers and the bridge. Their detail is JSON text. */
export const TO_WALLET = 'zelvar-call'
export const TO_SITE = 'zelvar-answer'
export const PAGE_GONE = 'zelvar-gone'

export interface Call extends ProviderCall {
  /** Chosen by the page, and known only there. */
  readonly id: string
}

export type Reply =
  | { readonly result: unknown }
  | { readonly error: DappRpcError & { readonly data?: unknown } }

export type ToSite = ({ readonly id: string } & Reply) | ProviderEvent

/** A request that waits for the person. Network and accounts are the site's at the moment it asked. */
export interface ExtApprovalRequest {
  readonly origin: string
  /** Solana's begin with "sol_", NEAR's with "near_". */
  readonly method: string
  readonly params: readonly unknown[]
  /** Hexadecimal. */
  readonly chainId: string
  readonly granted?: readonly string[]
  readonly grantedSolana: string | null
  readonly grantedNear: string | null
}

export const METHOD_PREFIX = { evm: '', solana: 'sol_', near: 'near_' } as const

export const isExtConnect = (method: string): boolean =>
  ['eth_requestAccounts', 'sol_connect', 'near_signIn'].includes(method)
