// The door: every transport hands its requests through `normalizeSiteRequest`, once. What is classified, shown,
// simulated and signed afterwards is this one copy, so no two steps can read a request differently.

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { readAddress, readUint, toBigInt } from '#guard/core/typedData.ts'
import type { Transport } from '#guard/permissions/core/siteGrant.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { t } from './texts.ts'

export type SiteFamily = 'evm' | 'solana' | 'near'

export interface IncomingRequest {
  readonly transport: Transport
  /** Empty when the site names none. */
  readonly origin: string
  /** The browser or WalletConnect's verify service vouches for the origin; otherwise it is only the site's claim. */
  readonly originVerified: boolean
  readonly family: SiteFamily
  /** As the transport names it: "signMessage", "sol_signMessage" and "solana_signMessage" are one method. */
  readonly method: string
  readonly params: unknown
  /** The network of an EVM request, when the wallet has it. */
  readonly chain?: ChainDescriptor | undefined
  /** The account that the site is connected with. A connect request has none yet. */
  readonly account?: Pick<WalletAccount, 'id' | 'evmAddress' | 'solanaAddress' | 'nearAddress'> | undefined
}

declare const normalized: unique symbol

export interface SiteRequest extends Pick<
  IncomingRequest,
  'transport' | 'origin' | 'originVerified' | 'family'
> {
  readonly [normalized]: true
  /** Solana's begin with "solana_", except "connect"; NEAR's with "near_". */
  readonly method: string
  /**
   * A private copy. `personal_sign` has its message first; a transaction's calldata is `data`, in lower-case hex; a
   * Solana message or transaction is plain base64 text.
   */
  readonly params: readonly unknown[]
  /** Only an EVM request has one. Like the account, it is bound now: switching later doesn't move the request. */
  readonly chain: ChainDescriptor | undefined
  /** `address` is the account's in the request's family. */
  readonly account: { readonly id: string; readonly address: string } | undefined
}

export const FAMILIES = {
  evm: { name: 'EVM', address: 'evmAddress' },
  solana: { name: 'Solana', address: 'solanaAddress' },
  near: { name: 'NEAR', address: 'nearAddress' },
} as const

/** Throws a `UserError` with the code "invalidRequest" for a request that has no single meaning. */
export function normalizeSiteRequest(incoming: IncomingRequest): SiteRequest {
  const { transport, origin, originVerified, family, account } = incoming
  const method = methodName(family, incoming.method)
  const given = incoming.params ?? []
  const params = attempt(() => structuredClone<readonly unknown[]>(Array.isArray(given) ? given : [given]))
  if (!params) throw invalid('refuse.unreadable')
  const address = account?.[FAMILIES[family].address]
  return {
    transport,
    origin,
    originVerified,
    family,
    method,
    params: normalParams(method, params, incoming.chain),
    chain: family === 'evm' ? incoming.chain : undefined,
    account: account && address ? { id: account.id, address } : undefined,
  } as SiteRequest
}

function methodName(family: SiteFamily, method: string): string {
  if (family === 'near') return `near_${method.replace(/^near_/, '')}`
  if (family === 'solana') {
    const name = method.replace(/^sol(?:ana)?_/, '')
    return name === 'connect' ? name : `solana_${name}`
  }
  // A method of another family would be reviewed for the wrong account.
  if (/^(?:solana|near)_/.test(method)) throw invalid('refuse.unreadable')
  return method
}

function normalParams(
  method: string,
  params: readonly unknown[],
  chain?: ChainDescriptor,
): readonly unknown[] {
  const [first, second, ...rest] = params
  switch (method) {
    case 'personal_sign':
      return readAddress(first) && !readAddress(second) ? [second, first, ...rest] : params
    case 'eth_sendTransaction':
      if (!isRecord(first)) throw invalid('refuse.unreadable')
      refuseOtherChain(first['chainId'], chain)
      return params.with(0, normalTransaction(first))
    case 'solana_signMessage':
      return [isRecord(first) ? first['message'] : first]
    case 'solana_signTransaction':
    case 'solana_signAndSendTransaction':
      return isRecord(first) ? params.with(0, first['transaction']) : params
    default:
      return params
  }
}

/** Nodes take calldata as `data` or as `input`. */
function normalTransaction({ input, data, ...fields }: Record<string, unknown>): Record<string, unknown> {
  const given = [data, input].filter((one) => one !== undefined && one !== null && one !== '')
  if (!given.every((one) => isHex(one))) throw invalid('refuse.unreadable')
  if (fields['to'] && !readAddress(fields['to'])) throw invalid('refuse.unreadable')
  const [calldata = '0x', other = calldata] = given.map((one) => one.toLowerCase())
  if (calldata !== other) throw invalid('refuse.twoCalldata')
  return { ...fields, data: calldata }
}

/** All tabs of a site share its network, so a payment meant for one can arrive after another tab has switched. */
function refuseOtherChain(given: unknown, chain: ChainDescriptor | undefined): void {
  if (given === undefined || given === null || chain?.chainId === undefined) return
  const named = readUint(given, 64)
  if (named === undefined) throw invalid('refuse.unreadable')
  if (named !== BigInt(chain.chainId))
    throw new UserError(t('refuse.otherChain', { named, chain: chain.name }), { code: 'invalidRequest' })
}

const invalid = (key: 'refuse.unreadable' | 'refuse.twoCalldata') =>
  new UserError(t(key), { code: 'invalidRequest' })

export interface SiteTransaction extends Readonly<Record<string, unknown>> {
  /** "0x" when there is none. */
  readonly data: Hex
}

/** The transaction of an `eth_sendTransaction`. */
export function evmTransactionOf({ params }: SiteRequest): SiteTransaction {
  return { data: '0x', ...asRecord(params[0]) }
}

/** All that is simulated and signed of a site's transaction. Gas, fees and nonce are the wallet's own. */
export interface SiteEvmCall {
  /** Without it, `data` deploys a contract. */
  readonly to?: Hex
  readonly data: Hex
  readonly value: bigint
}

/** Nothing when the value is no amount. */
export function evmCallOf(request: SiteRequest): SiteEvmCall | undefined {
  const { to, data, value: given } = evmTransactionOf(request)
  const value = toBigInt(given ?? 0)
  if (value === undefined || BigInt.asUintN(256, value) !== value) return undefined
  return { ...(to ? { to: (to as string).toLowerCase() as Hex } : {}), data, value }
}

/** What a Solana request asks to have signed; nothing for other methods. */
export function solanaRequestTxs({ method, params }: SiteRequest): readonly unknown[] | undefined {
  if (method === 'solana_signAllTransactions') return asList(params[0])
  return method === 'solana_signTransaction' || method === 'solana_signAndSendTransaction'
    ? [params[0]]
    : undefined
}
