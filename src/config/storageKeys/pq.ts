export const pqKeys = {
  // Key-value store
  /** Followed by the account's address in lower case. */
  operations: 'zelvar-pq-pending-',
  /** Followed by the wallet account's id in lower case. */
  transfers: 'zelvar-pq-transfers:',
  /** Followed by the network, a colon and the account's address in lower case. */
  tokens: 'zelvar-pq-tokens:',
}
