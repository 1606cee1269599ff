export const chainsKeys = {
  // Key-value store
  sentEvm: 'zelvar-sent-evm',
  pendingDismissed: 'zelvar-pending-dismissed',
  lastSentEvm: 'zelvar-last-sent-evm',
  // Local storage
  algorandType: 'zelvar-algorand-account-type',
}
