import { type Hex, encodeFunctionData, erc20Abi, getAddress, zeroAddress } from 'viem'

import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { asList, asNumber, asRecord } from '#lib/asValue.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { dizedoruRpc, parseQuantity } from './dizedoruRpc.ts'

export interface DizedoruToken {
  /** The zero address for the network's own coin. */
  readonly address: Hex
  readonly symbol: string
  readonly decimals: number
  readonly isNative: boolean
  /** What one whole token is worth. */
  readonly usd: number | undefined
}

/** Base units by the token's address in lower case. */
export type PrivateBalances = ReadonlyMap<string, bigint>

const MOST_TOKENS = 64

/**
 * The service only says which of the wallet's verified tokens these are: a name of its own could make another coin
 * leave than the one that is confirmed.
 */
export async function fetchDizedoruTokens(network: DizedoruNetwork): Promise<readonly DizedoruToken[]> {
  const { tokens } = asRecord(await dizedoruRpc(network, 'dizedoru_getTokens'))
  const taken = new Map<string, DizedoruToken>()
  for (const entry of asList(tokens).slice(0, MOST_TOKENS)) {
    const token = readToken(network, asRecord(entry))
    if (token && !taken.has(poolAddress(token))) taken.set(poolAddress(token), token)
  }
  return [...taken.values()].toSorted((a, b) => Number(b.isNative) - Number(a.isNative))
}

function readToken(
  { zelvarChainId }: DizedoruNetwork,
  entry: Record<string, unknown>,
): DizedoruToken | undefined {
  const { address, decimals, isNative: isCoin } = asRecord(entry['dizedoru'])
  if (typeof address !== 'string' || !isHexAddress(address)) return undefined
  const isNative = isCoin === true || BigInt(address) === 0n
  const key = isNative ? 'native' : address.toLowerCase()
  const known = tokensForChain(zelvarChainId).find((one) => one.address.toLowerCase() === key)
  if (!known || known.decimals !== decimals) return undefined
  const usd = asNumber(asRecord(asRecord(entry['prices'])['usd'])['price'])
  return {
    address,
    symbol: known.symbol,
    decimals: known.decimals,
    isNative,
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
