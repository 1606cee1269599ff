export const nearKeys = {
  // Key-value store, each followed by its owner
  intentsOrders: 'zelvar-intents-orders:',
  bridgeOrders: 'zelvar-bridge-orders:',
  buys: 'zelvar-near-buys:',
  // Local storage, each followed by the NEAR account
  tokens: 'zelvar-near-tokens:',
  pools: 'zelvar-near-pools:',
  // Local storage
  feeRegistrations: 'zelvar-near-fee-registrations',
}
