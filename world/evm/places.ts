import type { Address } from 'viem'

// Where contracts stand that every wallet expects at these addresses.
export const MULTICALL3: Address = '0xcA11bde05977b3631167028862bE2a173976CA11'
export const ENS_RESOLVER: Address = '0xeEeEEEeE14D718C2B47D9923Deab1335E144EeEe'
/** Sealed wallets that passkeys open. */
export const PASSKEY_BACKUP: Address = '0x7a656c7661722d6261636b757000000000000001'

/** Has endless coins. The world pays from here, so that money arrives as a payment that explorers know. */
export const FAUCET: Address = '0xfA0ce7FA0Ce7fA0cE7fA0cE7Fa0CE7fa0cE7fA0C'
