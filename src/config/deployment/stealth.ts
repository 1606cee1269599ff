/** The tokens on Monad that are paid and moved privately, beside MON. The order is that of every list made from it. */
export const STEALTH_TOKENS = [
  { address: '0x754704Bc059F8C67012fEd69BC8A327a5aafb603', symbol: 'USDC', decimals: 6 },
  { address: '0xe7cd86e13AC4309349F30B3435a9d337750fC82D', symbol: 'USDT0', decimals: 6 },
  { address: '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A', symbol: 'WMON', decimals: 18 },
] as const
