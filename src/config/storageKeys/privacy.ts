export const privacyKeys = {
  // Key-value store
  swapOrders: 'zelvar-privacy-orders',
  // Key-value store, followed by the account's id
  monFunding: 'zelvar-mon-funding:',
  // Key-value store, followed by the virtual chain's id and the address
  dizedoruOpen: 'zelvar-dizedoru-open:',
  // Local storage, followed by network and address
  dizedoruSetup: 'zelvar-dizedoru-setup:',
  // Local storage
  guide: 'zelvar.privateGuide.v1',
}
