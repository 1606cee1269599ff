export const pqBitcoinKeys = {
  // Local storage
  /** Followed by a vault key's id, a colon and the plan's id. */
  nonce: 'zelvar-pqbtc-nonce:',
  found: 'zelvar-pqbtc-found:',

  // The store
  /** Followed by an account's id, a colon and the network. */
  shown: 'zelvar-pqbtc-shown:',
}
