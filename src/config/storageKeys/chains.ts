export const chainsKeys = {
  // Key-value store
  /** Followed by the payment's id. */
  payments: 'zelvar-payment:',
  sentEvm: 'zelvar-sent-evm',
  tonMessages: 'zelvar-ton-messages',
  refusedPayments: 'zelvar-refused',
  /** Followed by chain id and sender. */
  evmOutbox: 'zelvar-evm-outbox',
  /** Followed by the account's address in lower case. */
  sponsoredOps: 'zelvar-sponsored-ops:',
  /** Followed by the address that has the coins. */
  pastTransactions: 'zelvar-past-transactions:',
  coinSpends: 'zelvar-coin-spends',
  // Local storage
  algorandType: 'zelvar-algorand-account-type',
}
