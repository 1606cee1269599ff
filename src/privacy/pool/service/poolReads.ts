import { type Hex, encodeFunctionData, erc20Abi, getAddress, zeroAddress } from 'viem'

import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asNumber, asRecord } from '#lib/asValue.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'

import { dizedoruRpc, parseQuantity } from './dizedoruRpc.ts'

export interface DizedoruToken {
  /** The zero address for the network's own coin. */
  readonly address: Hex
  readonly symbol: string
  readonly name: string
  readonly decimals: number
  readonly isNative: boolean
  readonly logoUrl: string | undefined
  /** Of one whole token. */
  readonly usd: number | undefined
}

/** Base units by the token's address in lower case. */
export type PrivateBalances = ReadonlyMap<string, bigint>

const MOST_TOKENS = 64
const MOST_DECIMALS = 36

/** What the pool takes on this network, its own coin first. */
export async function fetchDizedoruTokens(network: DizedoruNetwork): Promise<readonly DizedoruToken[]> {
  const { tokens } = asRecord(await dizedoruRpc(network, 'dizedoru_getTokens'))
  const taken = new Map<string, DizedoruToken>()
  for (const entry of asList(tokens).slice(0, MOST_TOKENS)) {
    const token = readToken(asRecord(entry))
    const key = token?.address.toLowerCase()
    if (token && key !== undefined && !taken.has(key)) taken.set(key, token)
  }
  return [...taken.values()].toSorted((a, b) => Number(b.isNative) - Number(a.isNative))
}

function readToken(entry: Record<string, unknown>): DizedoruToken | undefined {
  const { address, decimals, isNative } = asRecord(entry['dizedoru'])
  const symbol = cleanTokenText(entry['ticker'], 16)
  if (typeof address !== 'string' || !isHexAddress(address) || !symbol) return undefined
  if (typeof decimals !== 'number' || !isDecimals(decimals) || decimals > MOST_DECIMALS) return undefined
  const { logoUrl } = entry
  const usd = asNumber(asRecord(asRecord(entry['prices'])['usd'])['price'])
  return {
    address,
    symbol,
    name: cleanTokenText(entry['name'], 48) || symbol,
    decimals,
    isNative: isNative === true || BigInt(address) === 0n,
    logoUrl: typeof logoUrl === 'string' && logoUrl.startsWith('https://') ? logoUrl : undefined,
    usd: usd !== null && usd > 0 ? usd : undefined,
  }
}

/** One that can't be read fails them all: a missing balance would look like an empty one. */
export async function readPrivateBalances(
  network: DizedoruNetwork,
  address: string,
  tokens: readonly DizedoruToken[],
): Promise<PrivateBalances> {
  const args = [getAddress(address)] as const
  const data = encodeFunctionData({ abi: erc20Abi, functionName: 'balanceOf', args })
  const balances = await Promise.all(
    tokens.map(async (token) => {
      const answer = token.isNative
        ? await dizedoruRpc(network, 'dizedoru_getEthBalance', [address, 'latest'])
        : await dizedoruRpc(network, 'eth_call', [{ to: token.address, data }, 'latest'])
      return [token.address.toLowerCase(), parseQuantity(answer)] as const
    }),
  )
  return new Map(balances)
}

/** Whether the service has the account's keys. */
export async function hasDizedoruAccess(network: DizedoruNetwork, address: string): Promise<boolean> {
  return (await dizedoruRpc(network, 'dizedoru_hasAccess', [address])) === true
}

/** As pool and proxy name a token. */
export const poolAddress = ({ isNative, address }: Pick<DizedoruToken, 'isNative' | 'address'>): Hex =>
  isNative ? zeroAddress : getAddress(address)

/** For the look at the sanctions list: a network's own coin has no address. */
export const listedAddress = ({ isNative, address }: DizedoruToken): string | undefined =>
  isNative ? undefined : address
