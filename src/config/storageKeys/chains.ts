export const chainsKeys = {
  // Key-value store
  sentEvm: 'zelvar-sent-evm',
  pendingDismissed: 'zelvar-pending-dismissed',
  /** Followed by chain id and sender. */
  evmOutbox: 'zelvar-evm-outbox',
  // Local storage
  algorandType: 'zelvar-algorand-account-type',
}
