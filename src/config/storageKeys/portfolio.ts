export const portfolioKeys = {
  // Local storage
  acquiredTokens: 'zelvar-acquired-tokens',
  hideAmounts: 'zelvar-private-hide',
}
