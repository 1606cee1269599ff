/** What Solana takes for each signature, in lamports. */
export const SOLANA_BASE_FEE = 5000n
