const LONGEST = 12

/**
 * Anybody can send a token around, and its name comes with it: marks that nobody sees make USDC of something else or turn
 * the line around, and whole sentences ask people to visit a site. Empty when nothing is left.
 */
export function cleanSymbol(symbol: string): string {
  // An endless one is no more work than a long one.
  const seen = symbol
    .slice(0, 200)
    .replace(/[\p{Z}\p{Cc}]+/gu, ' ')
    .replace(/[\p{C}\u115f\u1160\u3164\uffa0]/gu, '')
    .trim()
  return [...seen].slice(0, LONGEST).join('').trim()
}
