import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/** Where an account receives on "solana", on "near" (empty without one), and on any EVM chain. */
export function receiveAddressFor(
  account: Pick<WalletAccount, 'evmAddress' | 'solanaAddress' | 'nearAddress'>,
  family: string,
): string {
  if (family === 'near') return account.nearAddress
  return family === 'solana' ? account.solanaAddress : account.evmAddress
}
