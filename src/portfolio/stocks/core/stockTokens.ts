export type StockChainId = 'solana' | 'monad' | 'robinhood'

/** A tokenized share or fund. */
export interface StockToken {
  chainId: StockChainId
  /** "AAPLx" on Solana, "AAPL" on Robinhood Chain. */
  symbol: string
  /** The ticker of what it tracks. */
  underlying: string
  name: string
  decimals: number
  address: string
  /** Absent for single shares. */
  kind?: 'etf' | 'pre-ipo' | 'leveraged'
  issuer?: string
  /** Tradable now. */
  live?: boolean
}

export type StockRow = readonly [underlying: string, name: string, address: string, kind?: 'etf']

const SOLANA: readonly StockRow[] = [
  ['AAPL', 'Apple', 'XsbEhLAtcf6HdfpFZ5xEMdqW8nfAvcsP5bdudRLJzJp'],
  ['TSLA', 'Tesla', 'XsDoVfqeBukxuZHWhdvWHBhgEHjGNst4MLodqsJHzoB'],
  ['NVDA', 'NVIDIA', 'Xsc9qvGR1efVDFGLrVsmkzv3qi45LTBjeUKSPmx9qEh'],
  ['MSFT', 'Microsoft', 'XspzcW1PRtgf6Wj92HCiZdjzKCyFekVD8P5Ueh3dRMX'],
  ['GOOGL', 'Alphabet', 'XsCPL9dNWBMvFtTmwcCA5v3xWPSMEBCszbQdiLLq6aN'],
  ['AMZN', 'Amazon', 'Xs3eBt7uRfJX8QUs4suhyU8p2M6DoUDrJyWBa8LLZsg'],
  ['META', 'Meta Platforms', 'Xsa62P5mvPszXL1krVUnU5ar38bBSVcWAB6fmPCo5Zu'],
  ['COIN', 'Coinbase', 'Xs7ZdzSHLU9ftNJsii5fCeJhoRWSC32SQGzGQtePxNu'],
  ['MSTR', 'Strategy', 'XsP7xzNPvEHS1m6qfanPUGjNmdnmsLKEoNAnHjdxxyZ'],
  ['SPY', 'SPDR S&P 500 ETF', 'XsoCS1TfEyfFhfvj8EtZ528L3CaKBDBRqRapnBbDF2W', 'etf'],
]

const MONAD: readonly StockRow[] = [
  ['NVDA', 'NVIDIA', '0xc845b2894dBddd03858fd2D643B4eF725fE0849d'],
  ['TSLA', 'Tesla', '0x8aD3c73F833d3F9A523aB01476625F269aEB7Cf0'],
  ['SPY', 'SPDR S&P 500 ETF', '0x90A2a4c76b5D8c0bc892A69EA28Aa775a8f2dD48', 'etf'],
  ['QQQ', 'Invesco QQQ (Nasdaq-100)', '0xa753A7395cAe905Cd615Da0B82A53E0560f250af', 'etf'],
  ['EWY', 'iShares MSCI South Korea ETF', '0x299c95Eb52BFd5Bc98d924bCE17197b64864589B', 'etf'],
]

const ROBINHOOD: readonly StockRow[] = [
  ['AAPL', 'Apple', '0xaF3D76f1834A1d425780943C99Ea8A608f8a93f9'],
  ['MSFT', 'Microsoft', '0xe93237C50D904957Cf27E7B1133b510C669c2e74'],
  ['NVDA', 'NVIDIA', '0xd0601CE157Db5bdC3162BbaC2a2C8aF5320D9EEC'],
  ['AMZN', 'Amazon', '0x12f190a9F9d7D37a250758b26824B97CE941bF54'],
  ['GOOGL', 'Alphabet Class A', '0x2e0847E8910a9732eB3fb1bb4b70a580ADAD4FE3'],
  ['META', 'Meta Platforms', '0xc0D6457C16Cc70d6790Dd43521C899C87ce02f35'],
  ['TSLA', 'Tesla', '0x322F0929c4625eD5bAd873c95208D54E1c003b2d'],
  ['AMD', 'AMD', '0x86923f96303D656E4aa86D9d42D1e57ad2023fdC'],
  ['AVGO', 'Broadcom', '0x156E175DD063a8cE274C50654eF40e0032b3fbcF'],
  ['COIN', 'Coinbase', '0x6330D8C3178a418788dF01a47479c0ce7CCF450b'],
  ['MSTR', 'Strategy', '0xec262a75e413fAfD0dF80480274532C79D42da09'],
  ['PLTR', 'Palantir', '0x894E1EC2D74FFE5AEF8Dc8A9e84686acCB964F2A'],
  ['NFLX', 'Netflix', '0xE0444EF8BF4eD74f74FD73686e2ddF4C1c5591E8'],
  ['ORCL', 'Oracle', '0xb0992820E760d836549ba69BC7598b4af75dEE03'],
  ['COST', 'Costco', '0x4EA005168D7F09a7A0Ba9D1DEf21a479950E44C2'],
  ['SOFI', 'SoFi', '0x98E75885157C80992A8D41b696D8c9C6Fb30A926'],
  ['GME', 'GameStop', '0x1b0E319c6A659F002271B69dB8A7df2F911c153E'],
  ['CRCL', 'Circle', '0xdF0992E440dD0be65BD8439b609d6D4366bf1CB5'],
  ['SPY', 'SPDR S&P 500 ETF', '0x117cc2133c37B721F49dE2A7a74833232B3B4C0C', 'etf'],
  ['QQQ', 'Invesco QQQ', '0xD5f3879160bc7c32ebb4dC785F8a4F505888de68', 'etf'],
]

/** The curated stocks. `loadAllStockTokens` adds the longer Solana list. */
export const STOCK_TOKENS: readonly StockToken[] = [
  ...stocksOn('solana', SOLANA),
  ...stocksOn('monad', MONAD).map((stock) => ({ ...stock, issuer: 'xStocks', live: true })),
  ...stocksOn('robinhood', ROBINHOOD),
]

export function stocksOn(chainId: StockChainId, rows: readonly StockRow[]): StockToken[] {
  return rows.map(([underlying, name, address, kind]) => ({
    chainId,
    symbol: chainId === 'robinhood' ? underlying : `${underlying}x`,
    underlying,
    name,
    decimals: chainId === 'solana' ? 8 : 18,
    address,
    ...(kind && { kind }),
  }))
}

/** Looks at the curated stocks only. */
export function stockMeta(chainId: string, address: string): StockToken | undefined {
  const wanted = address.toLowerCase()
  return STOCK_TOKENS.find((stock) => stock.chainId === chainId && stock.address.toLowerCase() === wanted)
}
