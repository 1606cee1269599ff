export const sendKeys = {
  // Key-value store, each followed by the EVM address in lower case
  payLinks: 'zelvar-paylinks:',
  peerHandles: 'zelvar-peer-handles:',
  // Local storage
  recents: 'zelvar-recents',
}
