export const MONAD_CHAIN_ID = 143
