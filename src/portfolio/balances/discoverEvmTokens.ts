import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { holdings } from '#config/deployment/holdings.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import { cleanSymbol } from '#portfolio/core/cleanSymbol.ts'
import { withoutNativeMirrors } from '#core/chains/evm/nativeMirrors.ts'

export interface DiscoveredToken {
  chainId: string
  address: string
  symbol: string
  decimals: number
  /** The balance in base units as decimal text, where the explorer says it. */
  raw?: string
}

const TIMEOUT_MS = 12_000
/** More than a dozen networks are asked for there one after another, and some twice. */
const ETHERSCAN_MS = 30_000
/** Etherscan tells no more than the first reads. */
const LATEST = { pages: 1, size: 200 }
const WHOLE_HISTORY = { pages: 10, size: 1000 }

/** Optimism's own explorer doesn't answer browsers. */
export const ETHERSCAN_ONLY_CHAIN_IDS: ReadonlySet<number | undefined> = new Set([10])
export const ROUTESCAN_CHAIN_IDS: ReadonlySet<number | undefined> = new Set([43114])

export interface Search {
  etherscanApiKey?: string
  /** Nobody has looked here before: also finds what came long ago and is known only from the address's transfers. */
  isFirst?: boolean
}

/**
 * Rejects when the explorer refuses or doesn't answer, which is not the same as having seen none, and with `NotCovered`
 * where nobody can be asked.
 */
export async function discoverEvmTokens(
  { id, chainId, explorer }: ChainDescriptor,
  address: string,
  { etherscanApiKey, isFirst }: Search = {},
  http: Fetch = serviceFetch.explorer,
): Promise<DiscoveredToken[]> {
  const find = async () => {
    if (isBlockscoutExplorer(explorer) && !ETHERSCAN_ONLY_CHAIN_IDS.has(chainId))
      return discoverBlockscoutTokens(id, explorer, address, http)
    if (!chainId) return []
    if (ROUTESCAN_CHAIN_IDS.has(chainId)) return discoverRoutescanTokens(id, chainId, address, http)
    return discoverEtherscanTokens(id, chainId, address, etherscanKey(etherscanApiKey), http, isFirst)
  }
  return withoutNativeMirrors(id, await find())
}

export function isBlockscoutExplorer(url: string): boolean {
  if (/blockscout/i.test(url)) return true
  const host = URL.canParse(url) ? new URL(url).host : ''
  return holdings.blockscoutHosts.some((pattern) => pattern.test(host))
}

export async function discoverBlockscoutTokens(
  id: string,
  explorer: string,
  address: string,
  http?: Fetch,
): Promise<DiscoveredToken[]> {
  if (!address || !isBlockscoutExplorer(explorer)) return []
  const answer = await ask(`${explorer.replace(/\/$/, '')}/api/v2/addresses/${address}/token-balances`, http)
  return listIn(Array.isArray(answer) ? answer : asRecord(answer)['items']).flatMap((item) => {
    const { token, value } = asRecord(item)
    const { type, address: plain, address_hash: hash, symbol, decimals } = asRecord(token)
    if (!asText(type).includes('ERC-20')) return []
    return held(id, { address: plain ?? hash, symbol, decimals }, value)
  })
}

export async function discoverRoutescanTokens(
  id: string,
  chainId: number,
  address: string,
  http?: Fetch,
): Promise<DiscoveredToken[]> {
  if (!address) return []
  const path = `/v2/network/mainnet/evm/${chainId}/address/${address}/erc20-holdings`
  const answer = await ask(explorers.routescan + path, http)
  return listIn(asRecord(answer)['items']).flatMap((item) => {
    const { tokenAddress, tokenSymbol, tokenDecimals, tokenQuantity } = asRecord(item)
    return held(id, { address: tokenAddress, symbol: tokenSymbol, decimals: tokenDecimals }, tokenQuantity)
  })
}

/** No explorer tells about this network, however often it is asked. */
export class NotCovered extends Error {}

/** The tokens of the latest transfers, or of all, the newest first, without balances. */
export async function discoverEtherscanTokens(
  id: string,
  chainId: number,
  address: string,
  key: string,
  http: Fetch = serviceFetch.explorer,
  wholeHistory = false,
): Promise<DiscoveredToken[]> {
  if (!address) return []
  const { pages, size } = wholeHistory ? WHOLE_HISTORY : LATEST
  const tokens = new Map<string, DiscoveredToken>()
  for (let page = 1; page <= pages; page++) {
    const listed = await (page === 1
      ? newestTransfers({ chainId, address, key }, 'search', wholeHistory, http)
      : askLikeEtherscan(chainId, listQuery('tokentx', address, size, page), key, http))
    for (const transfer of listed) {
      const { contractAddress, tokenSymbol, tokenDecimal } = asRecord(transfer)
      const token = named(id, { address: contractAddress, symbol: tokenSymbol, decimals: tokenDecimal })
      if (token && !tokens.has(token.address.toLowerCase())) tokens.set(token.address.toLowerCase(), token)
    }
    if (listed.length < size) break
  }
  return [...tokens.values()]
}

/** The person's own before the site's. */
export const etherscanKey = (own?: string): string => own || holdings.etherscanKey

interface ListOwner {
  chainId: number
  address: string
  key: string
}

type Asker = 'search' | 'history'

interface SharedList {
  size: number
  listed: Promise<readonly unknown[]>
  /** Who has had it. */
  askers: Set<Asker>
  /** Absent while it is still asked for. */
  answeredAt?: number
}

const SHARED_MS = 20_000
const sharedLists = new WeakMap<Fetch, Map<string, SharedList>>()

/**
 * The latest transfers of tokens, the newest first. The search for tokens and the history want this list at the same
 * time, and explorers allow few questions: whoever comes second gets the same answer, once.
 */
export function newestTransfers(
  { chainId, address, key }: ListOwner,
  asker: Asker,
  isFirst: boolean,
  http: Fetch,
): Promise<readonly unknown[]> {
  const { size } = isFirst ? WHOLE_HISTORY : LATEST
  const lists = sharedLists.get(http) ?? new Map<string, SharedList>()
  sharedLists.set(http, lists)
  const id = `${chainId} ${address} ${key}`
  const known = lists.get(id)
  const isNews =
    known?.answeredAt === undefined || (!known.askers.has(asker) && Date.now() - known.answeredAt < SHARED_MS)
  if (known && isNews && known.size >= size) {
    known.askers.add(asker)
    return known.listed
  }
  const listed = askLikeEtherscan(chainId, listQuery('tokentx', address, size), key, http)
  const list: SharedList = { size, listed, askers: new Set([asker]) }
  lists.set(id, list)
  listed.then(
    () => (list.answeredAt = Date.now()),
    () => lists.get(id) === list && lists.delete(id),
  )
  return listed
}

/** The latest transactions that the address sent, or that were sent to it, the newest first. */
export const newestTransactions = (
  { chainId, address, key }: ListOwner,
  size: number,
  http: Fetch,
): Promise<readonly unknown[]> => askLikeEtherscan(chainId, listQuery('txlist', address, size), key, http)

/** What contracts have paid the address in the network's own coin, the newest first. */
export const newestPayouts = (
  { chainId, address, key }: ListOwner,
  size: number,
  http: Fetch,
): Promise<readonly unknown[]> =>
  askLikeEtherscan(chainId, listQuery('txlistinternal', address, size), key, http)

const listQuery = (
  action: 'tokentx' | 'txlist' | 'txlistinternal',
  address: string,
  size: number,
  page = 1,
) => `module=account&action=${action}&address=${address}&page=${page}&offset=${size}&sort=desc`

/** Routescan asks for no key, and is asked where the key's plan doesn't cover the network. */
async function askLikeEtherscan(
  chainId: number,
  query: string,
  key: string,
  http: Fetch,
): Promise<readonly unknown[]> {
  if (key) {
    const url = `${holdings.etherscan}/v2/api?chainid=${chainId}&${query}&apikey=${encodeURIComponent(key)}`
    const { result } = asRecord(await ask(url, http, ETHERSCAN_MS))
    if (!isUnsupported(result)) return listIn(result)
  }
  const url = `${explorers.routescan}/v2/network/mainnet/evm/${chainId}/etherscan/api?${query}`
  const { result } = await fetchJson(url, { fetch: http, timeoutMs: TIMEOUT_MS }).then(asRecord, (error) => {
    throw error instanceof HttpError && [400, 404].includes(error.status) ? new NotCovered() : error
  })
  if (isUnsupported(result)) throw new NotCovered()
  return listIn(result)
}

const isUnsupported = (result: unknown) => /(not |un)supported/i.test(asText(result))

async function ask(
  url: string,
  http: Fetch = serviceFetch.explorer,
  timeoutMs = TIMEOUT_MS,
): Promise<unknown> {
  try {
    return await fetchJson(url, { fetch: http, timeoutMs })
  } catch (error) {
    // Nothing has ever happened at this address.
    if (error instanceof HttpError && error.status === 404) return { items: [], result: [] }
    throw error
  }
}

/** A refusal comes with status 200 and a text where the list would be. */
function listIn(value: unknown): readonly unknown[] {
  if (Array.isArray(value)) return value
  throw new TypeError('The explorer gave no list.')
}

interface Named {
  address: unknown
  symbol: unknown
  decimals: unknown
}

function held(chainId: string, fields: Named, balance: unknown): DiscoveredToken[] {
  const token = named(chainId, fields)
  const raw = typeof balance === 'number' ? String(balance) : asText(balance)
  return token && /^\d{1,78}$/.test(raw) && raw !== '0' ? [{ ...token, raw }] : []
}

function named(chainId: string, { address, symbol, decimals }: Named): DiscoveredToken | undefined {
  const places = asNumber(decimals)
  if (typeof address !== 'string' || !isHexAddress(address)) return undefined
  if (!isDecimals(places)) return undefined
  // Aave writes what somebody owes as a token, too.
  if (/^(variable|stable)Debt/.test(asText(symbol))) return undefined
  return { chainId, address, symbol: cleanSymbol(asText(symbol)) || '?', decimals: places }
}
