import type { Family } from './Family.ts'

/** Keys of the password manager. A wallet is named by its reference, which stays the same when accounts come and go. */
export interface PasswordManagerMethods {
  kovraWalletRef(accountId: string): string
  kovraSealDevice(walletRef: string, deviceKey: Uint8Array, deviceSalt: Uint8Array): Uint8Array
  kovraOpenDevice(walletRef: string, sealed: Uint8Array, deviceSalt: Uint8Array): Uint8Array
  kovraResealDevice(
    oldWalletRef: string,
    newWalletRef: string,
    sealed: Uint8Array,
    oldDeviceSalt: Uint8Array,
    newDeviceSalt: Uint8Array,
  ): Uint8Array
  kovraRecoverySeedKey(walletRef: string, vaultNumber: number): Uint8Array
}

export const passwordManager: Family<PasswordManagerMethods> = {
  kovraWalletRef: ['open', 1],
  kovraSealDevice: ['open', 3],
  kovraOpenDevice: ['open', 3],
  kovraResealDevice: ['open', 5],
  kovraRecoverySeedKey: ['open', 2],
}
