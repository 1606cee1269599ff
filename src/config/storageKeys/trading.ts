export const tradingKeys = {
  // Key-value store, each followed by its owner's EVM address in lower case
  kuruOrders: 'zelvar-kuru-orders:',
  kuruFills: 'zelvar-kuru-fills:',
  kuru2Orders: 'zelvar-kuru2-orders:',
  kuru2Fills: 'zelvar-kuru2-fills:',
  kuruCustomMarkets: 'zelvar-kuru-custom-markets:',
  kuruInFlight: 'zelvar-kuru-in-flight:',
  hyperliquidFees: 'zelvar-hl-fees:',
  /** Followed by the venue, then the address. */
  unanswered: 'zelvar-perps-unanswered:',
  // Local storage, followed by the address and the market
  helloTradeLeverage: 'zelvar-hello-lev:',
}
