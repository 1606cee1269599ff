export const lendingKeys = {
  // Key-value store; followed by ":" and the owner's address in lower case
  openTransaction: 'zelvar-lend-open',
  // Local storage
  acknowledged: 'zelvar.lendAcknowledged',
  acknowledged2: 'zelvar.lend2Acknowledged',
}
