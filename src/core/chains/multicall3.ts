/** The same on every network that has the contract. */
export const MULTICALL3 = '0xcA11bde05977b3631167028862bE2a173976CA11'
