export const liquidityKeys = {
  // Key-value store, each followed by the owner's address in lower case
  positionIds: 'zelvar-univ4lp-ids:',
  openMints: 'zelvar-univ4lp-mints:',
  heldBins: 'zelvar-lb-bins:',
}
