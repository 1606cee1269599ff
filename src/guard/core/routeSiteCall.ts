// The in-app browser and the extension both follow this one table.

import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import { clipText } from './clipText.ts'
import { EVM_READ_METHODS, EVM_SIGN_METHODS, NEAR_METHODS } from './siteMethods.ts'

/** What one origin is connected to. It can exist without any account, after a chain switch. */
export interface DappConnection {
  readonly evmAccounts: readonly string[]
  readonly solanaAccount: string | null
  readonly nearAccount: string | null
  readonly chainId: number
}

export const DEFAULT_DAPP_CHAIN_ID = 1

export const NO_CONNECTION: DappConnection = {
  evmAccounts: [],
  solanaAccount: null,
  nearAccount: null,
  chainId: DEFAULT_DAPP_CHAIN_ID,
}

/** In English and with EIP-1193's codes: it is for the site's code, not for the person. */
export interface DappRpcError {
  readonly code: number
  readonly message: string
}

export interface ProviderCall {
  readonly ns: 'evm' | 'solana' | 'near'
  /** Without a family's prefix. */
  readonly method: string
  readonly params: readonly unknown[]
}

export interface ProviderEvent {
  readonly ns: ProviderCall['ns']
  readonly event: string
  readonly data: unknown
}

export type SiteRoute =
  | {
      readonly is: 'answer'
      readonly result: unknown
      /** Stored before the answer. `null` deletes the record, and the site's grant with it. */
      readonly connection?: DappConnection | null
      readonly emit?: ProviderEvent
    }
  | { readonly is: 'refuse'; readonly error: DappRpcError }
  /** A node of the site's network answers. */
  | { readonly is: 'proxy' }
  /** The person decides. */
  | { readonly is: 'ask' }

export interface RoutingFacts {
  readonly hasChain: (chainId: number) => boolean
  /** The sign-in record of a NEAR account; nothing when the wallet no longer has it. */
  readonly nearSignIn: (accountId: string) => unknown
}

const answer = (result: unknown) => ({ is: 'answer', result }) as const
const refuse = (code: number, message: string): SiteRoute => ({ is: 'refuse', error: { code, message } })
const ASK: SiteRoute = { is: 'ask' }
const NOT_CONNECTED = refuse(4100, 'Connect this app to ZELVAR first.')
/** viem and ethers look for the words after the colon before they try another method. */
const unsupported = (method: string) =>
  refuse(
    4200,
    `ZELVAR doesn't support ${clipText(method)}: the method ${clipText(method)} does not exist / is not available.`,
  )

export const INSECURE_ORIGIN: DappRpcError = {
  code: 4100,
  message: 'ZELVAR only connects to secure (https) sites.',
}

/** In lower case, as sites compare them. */
export const siteAccounts = (addresses: readonly string[]): readonly string[] =>
  addresses.map((address) => address.toLowerCase())

export const accountsChanged = (addresses: readonly string[]): ProviderEvent => ({
  ns: 'evm',
  event: 'accountsChanged',
  data: siteAccounts(addresses),
})

export const hexChainId = (chainId: number): string => `0x${chainId.toString(16)}`

export function routeSiteCall(
  call: ProviderCall,
  stored: DappConnection | undefined,
  facts: RoutingFacts,
): SiteRoute {
  const site = stored ?? NO_CONNECTION
  const leave = (change: Partial<DappConnection>) => {
    const left = { ...site, ...change }
    const isConnected = left.evmAccounts.length > 0 || left.solanaAccount || left.nearAccount
    return { ...answer(null), ...(stored && { connection: isConnected ? left : null }) }
  }
  if (call.method === 'wallet_revokePermissions' && call.ns === 'evm')
    return { ...leave({ evmAccounts: [] }), emit: accountsChanged([]) }
  if (call.ns === 'evm') return routeEvm(call, site, facts)
  if (call.ns === 'near')
    return call.method === 'signOut' ? leave({ nearAccount: null }) : routeNear(call, site, facts)
  if (call.method === 'disconnect') return leave({ solanaAccount: null })
  if (call.method === 'connect') return site.solanaAccount ? answer({ publicKey: site.solanaAccount }) : ASK
  return site.solanaAccount ? ASK : NOT_CONNECTED
}

function routeEvm({ method, params }: ProviderCall, site: DappConnection, facts: RoutingFacts): SiteRoute {
  const { chainId } = site
  const evmAccounts = siteAccounts(site.evmAccounts)
  const isConnected = evmAccounts.length > 0
  switch (method) {
    case 'eth_chainId':
      return answer(hexChainId(chainId))
    case 'net_version':
      return answer(String(chainId))
    case 'eth_accounts':
      return answer(evmAccounts)
    case 'eth_coinbase':
      return answer(evmAccounts[0] ?? null)
    case 'eth_sign':
      return refuse(4200, 'eth_sign is disabled for your safety. Ask the app to use personal_sign.')
    case 'eth_requestAccounts':
      return isConnected ? answer(evmAccounts) : ASK
    case 'wallet_switchEthereumChain':
      return switchChain(asRecord(params[0])['chainId'], site, facts)
    case 'wallet_addEthereumChain':
      return refuse(4200, "Add networks in ZELVAR's Settings, not from a site.")
    case 'wallet_getPermissions':
      return answer(isConnected ? [{ parentCapability: 'eth_accounts' }] : [])
  }
  if (EVM_SIGN_METHODS.has(method)) return isConnected ? ASK : NOT_CONNECTED
  if (!EVM_READ_METHODS.has(method)) return unsupported(method)
  return facts.hasChain(chainId) ? { is: 'proxy' } : refuse(4902, "That network isn't configured in ZELVAR.")
}

function switchChain(given: unknown, site: DappConnection, { hasChain }: RoutingFacts): SiteRoute {
  const chainId = attempt(() => Number(BigInt(given as string)))
  if (chainId === undefined) return refuse(4001, 'That is not a chain id.')
  if (!hasChain(chainId)) return refuse(4902, "ZELVAR doesn't have that network. Add it in Settings first.")
  return {
    ...answer(null),
    connection: { ...site, chainId },
    emit: { ns: 'evm', event: 'chainChanged', data: hexChainId(chainId) },
  }
}

function routeNear(
  { method }: ProviderCall,
  { nearAccount }: DappConnection,
  facts: RoutingFacts,
): SiteRoute {
  const signIn = nearAccount ? facts.nearSignIn(nearAccount) : undefined
  if (method === 'getAccounts') return answer(signIn ? [signIn] : [])
  if (method === 'signIn') return signIn ? answer([signIn]) : ASK
  if (!nearAccount) return NOT_CONNECTED
  return NEAR_METHODS.has(`near_${method}`)
    ? ASK
    : refuse(4200, `ZELVAR doesn't support ${clipText(method)} on NEAR.`)
}
