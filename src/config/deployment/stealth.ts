import { monadTokens } from './monadTokens.ts'

/** Beside MON. The order is that of every list made from it. */
export const STEALTH_TOKENS = [
  { address: monadTokens.USDC, symbol: 'USDC', decimals: 6 },
  { address: monadTokens.USDT0, symbol: 'USDT0', decimals: 6 },
  { address: monadTokens.WMON, symbol: 'WMON', decimals: 18 },
] as const
