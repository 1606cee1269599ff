export const privacyKeys = {
  // Key-value store
  swapOrders: 'zelvar-privacy-orders',
}
