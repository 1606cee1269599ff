import type { CSSProperties } from 'react'

import { chainById } from '#core/chains/chains.ts'
import { COINS } from '#core/chains/coinNetworks.ts'
import { COSMOS_CHAINS } from '#core/chains/cosmos/cosmosChains.ts'

import { chainColor } from './chainColors.ts'
import { chainArt } from './coinArt.tsx'
import { CoinDisc, sizeStyle } from './CoinDisc.tsx'
import { TokenIcon } from './TokenIcon.tsx'

const CHAIN_ICON_SYMBOLS: Readonly<Record<string, string>> = {
  monad: 'MON',
  solana: 'SOL',
  ethereum: 'ETH',
  bnb: 'BNB',
  ...Object.fromEntries([...COINS, ...COSMOS_CHAINS].map(({ id, symbol }) => [id, symbol])),
}

/** Coins that pay the fees of networks other than their own. */
const BORROWED = new Set([...Object.values(CHAIN_ICON_SYMBOLS), 'USDC', 'USDT', 'USDT0'])

const coinOf = (chainId: string) =>
  CHAIN_ICON_SYMBOLS[chainId] ?? chainById(chainId)?.gasToken.symbol ?? chainId.slice(0, 3).toUpperCase()

/** Whether this coin is the sign of this network: ETH is that of Ethereum, but not that of Base. */
export function isHomeCoin(chainId: string, symbol: string): boolean {
  return symbol === coinOf(chainId) && (Object.hasOwn(CHAIN_ICON_SYMBOLS, chainId) || !BORROWED.has(symbol))
}

/** The round mark of a network: its own sign, else its own coin, else letters on its colour. */
export function ChainIcon({ chainId, size = 20 }: { chainId: string; size?: number }) {
  if (chainId === 'robinhood' || chainId === 'base') {
    const art = chainArt[chainId]
    return <CoinDisc art={art} size={size} label={art.name} />
  }
  const coin = coinOf(chainId)
  if (isHomeCoin(chainId, coin)) return <TokenIcon symbol={coin} chainId={chainId} size={size} />
  const colour = chainColor(chainId)
  return (
    <span
      className="z-mark z-coin z-coin--network"
      data-letters={(chainById(chainId)?.name ?? chainId).slice(0, 2)}
      style={{ ...sizeStyle(size), '--coin': colour, '--coin-ink': inkOn(colour) } as CSSProperties}
      aria-hidden="true"
    />
  )
}

/** Black on a bright colour, white on a dark one, by its luma. */
function inkOn(hex: string): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16))
  return 0.299 * red + 0.587 * green + 0.114 * blue > 125 ? '#0b0b0e' : '#fff'
}
