import type { VaultBlob } from '#keyring/core/vaultRecord.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { PhraseOrigin } from './phraseOrigin.ts'

/** No vault on this device; a vault that is closed; a vault that is open in the signing worker. */
export type WalletStatus = 'uninitialized' | 'locked' | 'unlocked'

/** What every screen may know of the wallet. No key, phrase or password is ever in it. */
export interface WalletState {
  /** False until the first boot has ended. */
  booted: boolean
  /** The browser promised not to evict what this origin stores. */
  durableStorage: boolean
  status: WalletStatus
  /** Empty unless unlocked. */
  accounts: readonly WalletAccount[]
  /** The selected account; null unless unlocked. */
  account: WalletAccount | null
  /** Its position in `accounts`, to show, never to name it. */
  activeIndex: number
  /** What went wrong last, for the welcome and the lock screen. */
  error: string | null
  /** Wrong passwords in a row, once one was typed on this page. Earlier visits and other tabs count too. */
  failedUnlocks: number
}

/**
 * Actions run one after the other and reject with what went wrong. Those marked "told" also leave its sentence in
 * `error`. When the wallet is locked or removed meanwhile, they end without showing anything.
 */
export interface WalletActions {
  /**
   * Told. Finds the vault and opens it when this tab kept it open. `extendSession: false` leaves that time as it was.
   * While `booted` is false, `error` says why the wallet can't be read.
   */
  boot: (options?: { extendSession?: boolean }) => Promise<void>
  refreshAccounts: () => Promise<void>
  /** Adds the next account of a wallet, the first wallet when none is named, and selects it. */
  addAccount: (walletId?: string) => Promise<void>
  /** Told. Selects the wallet's first account. */
  addWallet: (phrase: string) => Promise<void>
  /** Told. Selects the imported account. */
  importPrivateKey: (key: string) => Promise<void>
  /** Takes the account's id. The selected account stays selected. */
  removeAccount: (id: string) => Promise<void>
  /** Takes the account's id. */
  setActiveAccount: (id: string) => Promise<void>
  /** Makes a phrase of 12 or 24 words, which `finishCreate` turns into the wallet. */
  startCreate: (words?: number) => Promise<readonly string[]>
  /** Told. Checks a phrase, which `finishCreate` turns into the wallet. */
  stageImport: (phrase: string) => Promise<void>
  /** Told. A passkey's phrase has no `origin`. */
  finishCreate: (password: string, origin?: PhraseOrigin) => Promise<void>
  /** Told. The sealed backup, its key and its associated data as hex, and the new password. */
  restorePasskeyBackup: (
    backup: string,
    key: string,
    associatedData: string,
    password: string,
  ) => Promise<void>
  /**
   * Told. Resolves also when the last allowed failure removed the wallet: then `error` says so. What a passkey gave, and
   * nobody typed, is no failure of that kind.
   */
  unlock: (password: string, isTyped?: boolean) => Promise<void>
  /** No screen shows the wallet from the moment of the call on. */
  lock: () => Promise<void>
  clearError: () => void
  exportVaultBlob: () => Promise<VaultBlob | null>
  /** Puts a vault from a backup file on this device. The user then unlocks it with the backup's password. */
  restoreVault: (vault: unknown) => Promise<void>
  /**
   * Told. Puts a vault from a backup file in the place of the wallet and everything it kept on this device, and opens it.
   * The old wallet stays as it was when the new one can't be stored.
   */
  replaceVault: (vault: unknown, password: string) => Promise<void>
  revealMnemonic: (password: string, walletId?: string) => Promise<readonly string[]>
  /** Told. Removes the wallet and everything it kept on this device; rejects when something stayed. */
  wipe: () => Promise<void>
}

export type WalletStore = WalletState & WalletActions
