export const portfolio = {
  // Local storage
  acquiredTokens: 'zelvar-acquired-tokens',
  hideAmounts: 'zelvar-private-hide',
}
