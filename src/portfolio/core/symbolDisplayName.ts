/** "USD Coin" for USDC. A symbol that isn't known here is its own name. */
export function symbolDisplayName(symbol: string): string {
  const known = symbol.toUpperCase()
  return Object.hasOwn(NAMES, known) ? (NAMES[known] ?? symbol) : symbol
}

const NAMES: Readonly<Record<string, string>> = {
  MON: 'Monad',
  SOL: 'Solana',
  ETH: 'Ethereum',
  BNB: 'BNB',
  POL: 'Polygon',
  AVAX: 'Avalanche',
  BTC: 'Bitcoin',
  WBTC: 'Wrapped Bitcoin',
  CBBTC: 'Coinbase Bitcoin',
  WETH: 'Wrapped Ethereum',
  WMON: 'Wrapped Monad',
  USDC: 'USD Coin',
  'USDC.E': 'USD Coin',
  USDBC: 'USD Coin',
  USDT: 'Tether',
  USDT0: 'Tether',
  DAI: 'Dai',
  USDS: 'Sky Dollar',
  USDE: 'Ethena Dollar',
  PYUSD: 'PayPal USD',
  FDUSD: 'First Digital USD',
  AUSD: 'Agora Dollar',
  USD1: 'World Liberty USD',
  JITOSOL: 'Jito Staked SOL',
  MSOL: 'Marinade Staked SOL',
  BSOL: 'BlazeStake Staked SOL',
  JUPSOL: 'Jupiter Staked SOL',
  WSTETH: 'Lido Staked ETH',
  STETH: 'Lido Staked ETH',
  RETH: 'Rocket Pool ETH',
  CBETH: 'Coinbase Staked ETH',
  WEETH: 'Ether.fi Staked ETH',
}
