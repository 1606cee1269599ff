/** Moves money out of a passkey account without a wallet. People write this path down: it must stay. */
export const RECOVER_ROUTE = '/recover'
export const SMART_ACCOUNT_ROUTE = '/smart-account'
