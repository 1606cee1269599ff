/** The code of an account that runs a contract's (EIP-7702), as one does for which others have paid fees. */
export const DELEGATED = `0xef0100${'12'.repeat(20)}`
