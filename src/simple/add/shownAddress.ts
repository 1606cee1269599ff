import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/** The address that people are given: where new money lands. */
export function shownAddress(
  { solanaAddress, evmAddress }: Pick<WalletAccount, 'solanaAddress' | 'evmAddress'>,
  homeChainId: string,
): string {
  return (homeChainId === 'solana' && solanaAddress) || evmAddress || solanaAddress
}
