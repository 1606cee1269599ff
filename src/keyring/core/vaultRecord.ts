/** How the vault's key is made from the password. The order of the fields is sealed with the vault. */
export interface VaultKdf {
  algo: 'argon2id'
  /** Memory in MiB. */
  mMiB: number
  /** Passes. */
  t: number
  /** Lanes. */
  p: number
  /** Base64. */
  salt: string
}

/** The sealed vault, as it is stored and as a backup file holds it. */
export interface VaultBlob {
  v: 1
  kdf: VaultKdf
  /** Base64 of 24 bytes. */
  nonce: string
  /** Base64 of the ciphertext and its tag. */
  ct: string
}

export interface VaultSeed {
  id: string
  name: string
  /** Lower case, single spaces. */
  mnemonic: string
  /** The derivation numbers of the wallet's accounts, in the order in which they are listed. */
  accountIndices: number[]
}

export interface ImportedKey {
  id: string
  name: string
  kind: 'evm' | 'solana'
  /** EVM: 64 lower-case hex digits. Solana: base58 of a 32-byte seed or a 64-byte key pair. */
  secret: string
}

/** What the vault holds when it is open. It never leaves the worker. */
export interface VaultPayload {
  version: 1
  seeds: VaultSeed[]
  importedKeys: ImportedKey[]
  /** Milliseconds. */
  createdAt: number
}

/**
 * Whoever writes the stored vault holds this lock (`withLock`), so that two tabs never overwrite each other. The worker
 * writes every change of an open vault; the page writes it only where no wallet is open.
 */
export const VAULT_LOCK = 'zelvar-vault'

/** A wrong password and a damaged vault cannot be told apart. Only this sentence reaches the page. */
export const VAULT_AUTH_MESSAGE = 'Invalid password or corrupted vault'
