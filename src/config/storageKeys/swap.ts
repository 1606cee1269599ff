export const swapKeys = {
  // Key-value store
  swaps: 'zelvar-swaps',
  // Local storage
  watchlist: 'zelvar.terminal.watchlist.v1',
}
