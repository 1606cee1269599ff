/** What Solana takes for each signature, in lamports. */
export const SIGNATURE_FEE = 5000n
