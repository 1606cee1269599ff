/**
 * Sets the base prices of the local world: a table of assets, and a map that lets other symbols
 * borrow an asset's price. `asset` fills in a common swing and `dollar` the terms of a stablecoin,
 * so a row states just what is its own. `WRAPS` leads in a single step to a symbol in `ASSETS`;
 * none of its targets is itself a wrapped name, and a new entry should keep to that. Staked coins
 * such as shMON and stock tokens such as AAPLx are mapped the same way, at one to one.
 */
export interface Asset {
  /**
   * What `WRAPS` and the services' price lookups refer to, so it has to be unique. Case counts in
   * the map: `WXDAI` leads to `xDAI`.
   */
  symbol: string
  name: string
  /** Its id in the coin lists of market services; empty when they don't list it. */
  coin: string
  /**
   * In dollars, and the amount that `swing` is a share of: ETH at 3,412.5 with a swing of 0.08
   * gives 273.
   */
  usd: number
  /**
   * Whole coins. Market value is price times supply: for MON 0.0421 × 1e11, or 4.21 billion
   * dollars.
   */
  supply: number
  /** How far the price wanders, as a share of it. */
  swing: number
}

/**
 * The last three arguments are all numbers, so their order matters: price, supply, swing. A row
 * without a sixth value gets a swing of 8 %.
 */
const asset = (
  symbol: string,
  name: string,
  coin: string,
  usd: number,
  supply: number,
  swing = 0.08,
): Asset => ({ symbol, name, coin, usd, supply, swing })
const dollar = (symbol: string, name: string, coin: string): Asset =>
  asset(symbol, name, coin, 1, 5e9, 0.0008)

/** Everything that has a price in the local world. */
export const ASSETS: readonly Asset[] = [
  asset('MON', 'Monad', 'monad', 0.0421, 1e11, 0.12),
  asset('ETH', 'Ethereum', 'ethereum', 3_412.5, 1.2e8),
  asset('SOL', 'Solana', 'solana', 182.4, 5.4e8),
  asset('BNB', 'BNB', 'binancecoin', 884.2, 1.38e8),
  asset('POL', 'Polygon', 'matic-network', 0.214, 1.05e10),
  asset('AVAX', 'Avalanche', 'avalanche-2', 21.7, 4.2e8),
  asset('S', 'Sonic', 'sonic-3', 0.163, 3.2e9),
  asset('BERA', 'Berachain', 'berachain-bera', 1.82, 1.3e8, 0.15),
  asset('HYPE', 'Hyperliquid', 'hyperliquid', 38.9, 3.3e8, 0.12),
  asset('MNT', 'Mantle', 'mantle', 1.31, 3.2e9),
  asset('CRO', 'Cronos', 'crypto-com-chain', 0.134, 3.5e10),
  asset('CELO', 'Celo', 'celo', 0.244, 5.8e8),
  asset('SEI', 'Sei', 'sei-network', 0.187, 6.1e9),
  asset('PLUME', 'Plume', 'plume', 0.051, 3e9, 0.15),
  asset('HBAR', 'Hedera', 'hedera-hashgraph', 0.171, 4.2e10),
  asset('BTC', 'Bitcoin', 'bitcoin', 96_240, 1.99e7, 0.05),
  asset('DOGE', 'Dogecoin', 'dogecoin', 0.182, 1.5e11),
  asset('LTC', 'Litecoin', 'litecoin', 98.6, 7.6e7),
  asset('BCH', 'Bitcoin Cash', 'bitcoin-cash', 512.3, 2e7),
  asset('ZEC', 'Zcash', 'zcash', 421, 1.6e7, 0.15),
  asset('XMR', 'Monero', 'monero', 342.8, 1.84e7),
  asset('XRP', 'XRP', 'ripple', 2.31, 6e10),
  asset('XLM', 'Stellar', 'stellar', 0.284, 3.2e10),
  asset('TRX', 'Tron', 'tron', 0.292, 9.5e10, 0.04),
  asset('TON', 'Toncoin', 'the-open-network', 1.94, 2.5e9),
  asset('SUI', 'Sui', 'sui', 2.12, 3.6e9),
  asset('APT', 'Aptos', 'aptos', 3.07, 7e8),
  asset('ATOM', 'Cosmos Hub', 'cosmos', 2.96, 4.6e8),
  asset('OSMO', 'Osmosis', 'osmosis', 0.112, 7.4e8),
  asset('TIA', 'Celestia', 'celestia', 0.94, 8e8),
  asset('DYDX', 'dYdX', 'dydx-chain', 0.31, 7.7e8),
  asset('INJ', 'Injective', 'injective-protocol', 7.2, 1e8),
  asset('NIGHT', 'Midnight', 'midnight-3', 0.052, 1.6e10),
  asset('NEAR', 'NEAR Protocol', 'near', 2.11, 1.27e9),
  asset('QTC', 'Quantus', 'quantus', 0.74, 2.1e7),
  asset('ALGO', 'Algorand', 'algorand', 0.172, 8.8e9),
  asset('STRK', 'Starknet', 'starknet', 0.131, 4.5e9),
  asset('GNO', 'Gnosis Token', 'gnosis', 131.4, 2.6e6),
  asset('ZELVAR', 'Zelvar', '', 0.0184, 1e9, 0.3),
  asset('GLOW', 'Glowworm', '', 0.000_42, 1e9, 0.4),
  asset('EMBER', 'Ember', '', 0.000_031, 1e9, 0.4),
  asset('COMET', 'Comet Cat', '', 0.001_18, 1e9, 0.12),
  asset('HONEY', 'Honey Bear', '', 0.0021, 1e9, 0.3),
  asset('RUG', 'Magic Carpet', '', 0.000_009, 1e9, 0.4),
  asset('AAPL', 'Apple', '', 272.4, 9e5, 0.03),
  asset('TSLA', 'Tesla', '', 431.8, 8e5, 0.05),
  asset('NVDA', 'NVIDIA', '', 186.2, 2e6, 0.04),
  asset('NFLX', 'Netflix', '', 94.3, 1e6, 0.03),
  asset('SPY', 'S&P 500', '', 684.1, 1e6, 0.02),
  asset('USD\u0421', 'USD Coin', '', 1, 9e9, 0.0008),
  dollar('USDC', 'USD Coin', 'usd-coin'),
  dollar('USDT', 'Tether USD', 'tether'),
  dollar('USDT0', 'USDT0', 'usdt0'),
  dollar('AUSD', 'Agora Dollar', 'agora-dollar'),
  dollar('DAI', 'Dai Stablecoin', 'dai'),
  dollar('PYUSD', 'PayPal USD', 'paypal-usd'),
  dollar('USDe', 'USDe', 'ethena-usde'),
  dollar('USDS', 'USDS Stablecoin', 'usds'),
  dollar('FDUSD', 'First Digital USD', 'first-digital-usd'),
  dollar('USD1', 'World Liberty Financial USD', 'usd1-wlfi'),
  dollar('USDbC', 'USD Base Coin', 'bridged-usd-coin-base'),
  dollar('xDAI', 'xDAI', 'xdai'),
]

/** A wrapped coin is worth its coin. */
export const WRAPS: Readonly<Record<string, string>> = {
  WMON: 'MON',
  WETH: 'ETH',
  WBTC: 'BTC',
  WSOL: 'SOL',
  WBNB: 'BNB',
  WPOL: 'POL',
  WXDAI: 'xDAI',
  WAVAX: 'AVAX',
  wNEAR: 'NEAR',
  'USDC.e': 'USDC',
  aprMON: 'MON',
  gMON: 'MON',
  shMON: 'MON',
  JitoSOL: 'SOL',
  mSOL: 'SOL',
  INF: 'SOL',
  wstETH: 'ETH',
  AAPLx: 'AAPL',
  TSLAx: 'TSLA',
  NVDAx: 'NVDA',
  NFLXx: 'NFLX',
  SPYx: 'SPY',
}
