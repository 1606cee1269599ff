import { coreStarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { STOCK_TOKENS, stockMeta } from '#portfolio/stocks/core/stockTokens.ts'

import { BUNDLED_TOKENS, tokensForChain } from './bundledTokens.ts'

/**
 * Whether a token is what it says. "known" goes by its address alone: anybody can name a token USDC. A "copy" wears the symbol
 * of a known one at another address, and everything else comes from a "stranger".
 */
export type TokenTrust = 'known' | 'copy' | 'stranger'

interface Token {
  readonly chainId: string
  /** "native" for the network's coin, also of a network that the person added. */
  readonly address: string
  readonly symbol?: string | undefined
}

export function tokenTrust(token: Token): TokenTrust {
  if (isKnown(token)) return 'known'
  const { chainId, symbol } = token
  if (symbol === undefined || isCoinAsToken(token)) return 'stranger'
  const ticker = tickerKey(symbol)
  return TICKERS.has(ticker) || STOCK_TICKERS.has(`${chainId}:${ticker}`) ? 'copy' : 'stranger'
}

const KNOWN: ReadonlySet<string> = new Set([
  ...BUNDLED_TOKENS.map(({ chainId, address }) => `${chainId}:${address.toLowerCase()}`),
  'algorand:31566704', // USDC
  'algorand:312769', // USDT
  'monad:0xee8c0e9f1bffb4eb878d8f15f368a02a35481242', // WETH, which Aave and Kuru trade there
])

function isKnown({ chainId, address }: Token): boolean {
  return (
    address === 'native' ||
    KNOWN.has(`${chainId}:${address.toLowerCase()}`) ||
    stockMeta(chainId, address) !== undefined ||
    (chainId === 'starknet' && coreStarknetToken(address) !== undefined)
  )
}

/** A network's coin as a token, such as wrapped SOL. Markets list it under the coin's own symbol. */
export const isCoinAsToken = ({ chainId, address }: Token): boolean =>
  tokensForChain(chainId)[0]?.priceAddress?.toLowerCase() === address.toLowerCase()

// Cyrillic and Greek capitals that look like Latin ones, and the digits that do.
const LOOKALIKES = 'АВСЕНІЈКМОРЅТХУΑΒΕΖΗΙΚΜΝΟΡΤΥΧ01'
const LATIN = 'ABCEHIJKMOPSTXYABEZHIKMNOPTYXOI'

/** Equal for symbols that a reader can't tell apart. */
function tickerKey(symbol: string): string {
  const letters = [...symbol.normalize('NFKD').toUpperCase()].map(
    (one) => LATIN[LOOKALIKES.indexOf(one)] ?? one,
  )
  return letters.join('').replace(/[^\p{L}\p{N}]/gu, '')
}

/** On any network: a stranger's "ETH" imitates the coin wherever it is. Bitcoin's has no network of its own in the list. */
const TICKERS: ReadonlySet<string> = new Set(
  [...BUNDLED_TOKENS.map(({ symbol }) => symbol), 'BTC', 'TRX', 'XRP'].map(tickerKey),
)

/** Short everyday words, so only on the network where the share is. */
const STOCK_TICKERS: ReadonlySet<string> = new Set(
  STOCK_TOKENS.map(({ chainId, symbol }) => `${chainId}:${tickerKey(symbol)}`),
)
