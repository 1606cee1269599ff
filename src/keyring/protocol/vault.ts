import type { VaultBlob } from '#keyring/core/vaultRecord.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

export interface KeyringState {
  status: 'uninitialized' | 'locked' | 'unlocked'
  /** Empty unless unlocked. */
  accounts: WalletAccount[]
}

/** The worker has saved `blob` already; `state` is how things stand with it. */
export interface VaultChange {
  blob: VaultBlob
  state: KeyringState
}

export interface VaultMerge extends VaultChange {
  /** The backup already holds all of the wallet. */
  isWhole: boolean
}

/** What the key ring itself answers: the life of the vault, its wallets and accounts. */
export interface VaultMethods {
  /** Hands over the stored vault, or null on a device without one. */
  init(vault: VaultBlob | null): KeyringState
  state(): KeyringState
  /** 24 words when asked for 24, else 12. Nothing is stored before `finishCreate`. */
  startCreate(wordCount?: number): string[]
  stageImport(phrase: string): void
  finishCreate(password: string, walletName?: string): VaultChange
  unlock(password: string): KeyringState
  lock(): KeyringState
  /** To the named wallet, or to the first. */
  addAccount(walletId?: string): VaultChange
  /** The accounts that `addAccount` would bring, one after the other. Nothing is kept of them. */
  nextAccounts(walletId: string, count: number): WalletAccount[]
  addWallet(phrase: string): VaultChange
  importPrivateKey(key: string): VaultChange
  removeAccount(accountId: string): VaultChange
  confirmPassword(password: string): true
  revealMnemonic(password: string, walletId?: string): string[]
  /** Sealed under the backup password when there is one, else the vault as it is stored. */
  exportVault(password: string, backupPassword?: string): VaultBlob
  /** The first address in a backup file, which its password opens. Nothing is kept of it. */
  previewVault(vault: VaultBlob, password: string): string

  // Backups that a passkey opens. Every text is hex.
  sealPortable(password: string, keyHex: string, associatedDataHex: string): Hex
  portableDigest(saltHex: string): Hex
  previewPortable(
    backupHex: string,
    keyHex: string,
    associatedDataHex: string,
    digestSaltHex: string,
  ): { address: string; digest: Hex }
  restorePortable(
    backupHex: string,
    keyHex: string,
    associatedDataHex: string,
    newPassword: string,
  ): VaultChange
  /** Adds to the open wallet what it lacks of a backup. */
  mergePortable(backupHex: string, keyHex: string, associatedDataHex: string): VaultMerge
}

export const vault: Family<VaultMethods> = {
  init: ['open', 1],
  state: ['open', 0],
  startCreate: ['open', 1],
  stageImport: ['open', 1],
  finishCreate: ['open', 2],
  unlock: ['open', 1],
  lock: ['open', 0],
  addAccount: ['open', 1],
  nextAccounts: ['open', 2],
  addWallet: ['open', 1],
  importPrivateKey: ['open', 1],
  removeAccount: ['open', 1],
  confirmPassword: ['open', 1],
  revealMnemonic: ['gated', 2],
  exportVault: ['gated', 2],
  previewVault: ['open', 2],
  sealPortable: ['gated', 3],
  portableDigest: ['open', 1],
  previewPortable: ['open', 4],
  restorePortable: ['open', 4],
  mergePortable: ['open', 3],
}
