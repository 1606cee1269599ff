export const portfolio = {
  // Local storage
  hideAmounts: 'zelvar-private-hide',
}
