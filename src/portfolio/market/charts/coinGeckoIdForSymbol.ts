/** Coins outside the EVM networks and Solana, by upper-case symbol. */
const CHART_COIN_IDS: Readonly<Record<string, string>> = {
  BTC: 'bitcoin',
  DOGE: 'dogecoin',
  LTC: 'litecoin',
  BCH: 'bitcoin-cash',
  ZEC: 'zcash',
  XMR: 'monero',
  XRP: 'ripple',
  XLM: 'stellar',
  TRX: 'tron',
  TON: 'the-open-network',
  SUI: 'sui',
  APT: 'aptos',
  ATOM: 'cosmos',
  OSMO: 'osmosis',
  TIA: 'celestia',
  DYDX: 'dydx-chain',
  INJ: 'injective-protocol',
  NIGHT: 'midnight-3',
  NEAR: 'near',
  QTC: 'quantus',
  ALGO: 'algorand',
}

/** What a `PriceChart` of that coin asks for. */
export function coinGeckoIdForSymbol(symbol: string): string | undefined {
  const coin = symbol.toUpperCase()
  return Object.hasOwn(CHART_COIN_IDS, coin) ? CHART_COIN_IDS[coin] : undefined
}
