export const pqKeys = {
  // Key-value store
  /** Followed by the account's address in lower case. */
  operations: 'zelvar-pq-pending-',
}
