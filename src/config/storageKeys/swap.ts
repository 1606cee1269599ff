export const swapKeys = {
  // Key-value store
  routes: 'zelvar-routes',
  swaps: 'zelvar-swaps',
  // Local storage
  watchlist: 'zelvar.terminal.watchlist.v1',
}
