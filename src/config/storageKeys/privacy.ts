export const privacyKeys = {
  // Key-value store
  swapOrders: 'zelvar-privacy-orders',
  // Key-value store, followed by the account's id
  monFunding: 'zelvar-mon-funding:',
  // Local storage
  guide: 'zelvar.privateGuide.v1',
}
