import { erc20Abi, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { readEvmDecimals } from '#chains/evm/tokenReads.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { shortAddress } from '#lib/format/address.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'
import { cleanSymbol } from '#portfolio/core/cleanSymbol.ts'
import { isPegged } from '#portfolio/core/stablecoins.ts'
import { getMajorTokenPrices } from '#portfolio/market/majorTokens.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'

import { NATIVE } from './core/readSimulatedCall.ts'

export interface AssetFacts {
  /** "native" for a network's own coin. */
  readonly address: string
  readonly symbol: string
  /** Missing when the contract is no readable token. */
  readonly decimals: number | undefined
  /** A network's own coin, or on the wallet's token list. */
  readonly verified: boolean
  /** Dollars for one whole token. */
  readonly price: number | null
}

const FACTS_MS = 120_000

const prices = defaultPrices()
const heldFacts = new Map<string, { at: number; facts: Promise<AssetFacts> }>()

/** By address in lower case. */
export const marketPrices = (chainId: string, addresses: readonly string[]) =>
  prices.getPrices(chainId, addresses)

const marketPrice = async (chainId: string, address: string) =>
  (await marketPrices(chainId, [address])).get(address.toLowerCase())
const majorPrice = async (symbol: string) => (await getMajorTokenPrices()).get(symbol.toUpperCase())

export async function nativeAssetFacts({
  id,
  gasToken,
}: Pick<ChainDescriptor, 'id' | 'gasToken'>): Promise<AssetFacts> {
  const wrapped = curatedToken(id, NATIVE)?.priceAddress
  const price = (await majorPrice(gasToken.symbol)) ?? (wrapped ? await marketPrice(id, wrapped) : undefined)
  return { ...gasToken, address: NATIVE, verified: true, price: price ?? null }
}

export function tokenAssetFacts(chain: ChainDescriptor, address: string): Promise<AssetFacts> {
  const key = `${chain.id}:${address.toLowerCase()}`
  const held = heldFacts.get(key)
  if (held && Date.now() - held.at < FACTS_MS) return held.facts
  const facts = readTokenFacts(chain, address)
  heldFacts.set(key, { at: Date.now(), facts })
  return facts
}

async function readTokenFacts(chain: ChainDescriptor, address: string): Promise<AssetFacts> {
  const listed = curatedToken(chain.id, address)
  if (listed) {
    const { symbol, decimals } = listed
    const price = isPegged(listed?.symbol)
      ? 1
      : ((await majorPrice(symbol)) ?? (await marketPrice(chain.id, address)))
    return { address, symbol, decimals, verified: true, price: price ?? null }
  }
  const [decimals, symbol, price] = await Promise.all([
    readEvmDecimals(chain, address),
    readSymbol(chain, address).catch(() => ''),
    marketPrice(chain.id, address),
  ])
  return {
    address,
    symbol: symbol || shortAddress(address),
    decimals,
    verified: false,
    price: decimals === undefined ? null : (price ?? null),
  }
}

async function readSymbol(chain: ChainDescriptor, token: string): Promise<string> {
  const address = getAddress(token)
  return cleanSymbol(await readContract(evmClient(chain), { abi: erc20Abi, address, functionName: 'symbol' }))
}
