export const lendingKeys = {
  // Key-value store; followed by ":" and the owner's address in lower case
  loopLandings: 'zelvar-loop-landings',
  // Local storage
  pastedVaults: 'zelvar-lend-vaults',
  pastedEulerVaults: 'zelvar-lend2-vaults',
  acknowledged: 'zelvar.lendAcknowledged',
  acknowledged2: 'zelvar.lend2Acknowledged',
  // Local storage; followed by ":", the owner's address, ":" and the market's id, in lower case
  loopBasis: 'zelvar-loop-basis',
  loopOpened: 'zelvar-loop-opened',
  // Local storage; followed by ":" and the collateral's address in lower case
  loopMarketId: 'zelvar-loop-market-id',
}
