import { chainById } from '#core/chains/chains.ts'

import { chainArt } from './coinArt.tsx'
import { CoinDisc } from './CoinDisc.tsx'
import { TokenIcon } from './TokenIcon.tsx'

const SYMBOLS: Readonly<Record<string, string>> = {
  monad: 'MON',
  near: 'NEAR',
  quantus: 'QTC',
  starknet: 'STRK',
  algorand: 'ALGO',
  solana: 'SOL',
  ethereum: 'ETH',
  bnb: 'BNB',
  bitcoin: 'BTC',
  dogecoin: 'DOGE',
  litecoin: 'LTC',
  bitcoincash: 'BCH',
  zcash: 'ZEC',
  monero: 'XMR',
  stellar: 'XLM',
  tron: 'TRX',
  aptos: 'APT',
  cosmoshub: 'ATOM',
  celestia: 'TIA',
}

/** The round mark of a network: its own sign, else its coin. */
export function ChainIcon({ chainId, size = 20 }: { chainId: string; size?: number }) {
  if (chainId === 'robinhood' || chainId === 'base') {
    const art = chainArt[chainId]
    return <CoinDisc art={art} size={size} label={art.name} />
  }
  const symbol = SYMBOLS[chainId] ?? chainById(chainId)?.gasToken.symbol ?? chainId.slice(0, 3).toUpperCase()
  return <TokenIcon symbol={symbol} chainId={chainId} size={size} />
}
