import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'

import { basicCoins, wrappedTokens } from '@lifi/data-types'

import { CHAINS } from '#core/chains/chains.ts'

interface Published {
  chainId: number
  address: string
  symbol: string
  decimals: number
}

const uniswap = JSON.parse(
  readFileSync(createRequire(import.meta.url).resolve('@uniswap/default-token-list'), 'utf8'),
) as { tokens: Published[] }

const ALL: readonly Published[] = [
  ...uniswap.tokens,
  ...Object.values(wrappedTokens),
  ...basicCoins.flatMap(({ key, chains }) =>
    Object.entries(chains).map(([chainId, token]) => ({
      ...token,
      chainId: Number(chainId),
      symbol: 'symbol' in token ? String(token.symbol) : key,
    })),
  ),
]

/** Solana's numbers in the two lists. */
const SOLANA = [501000101, 1151111081099710]
const nameOf = (number: number) =>
  SOLANA.includes(number) ? 'solana' : CHAINS.find(({ chainId }) => chainId === number)?.id

const isCoin = (address: string) => /^(0x0+|1+)$/.test(address)

export const PUBLISHED_TOKENS = ALL.flatMap(({ chainId, address, symbol, decimals }) => {
  const id = nameOf(chainId)
  return id === undefined || isCoin(address) ? [] : { chainId: id, address, symbol, decimals }
})
