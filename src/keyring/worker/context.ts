import type { SignerMethods } from '#keyring/protocol.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { kvStore } from '#lib/kvStore.ts'

/**
 * One method of the key ring, as a plain function that runs in Node as well as in the worker:
 *
 *     export const signSuiTx: Signer<'signSuiTx'> = (context, accountId, transactionB64) =>
 *       borrowSeed(context, accountId, "Imported-key accounts can't hold Sui", (seed, derivation) => …)
 *
 * The signer table of its family exports it under the method's own name. Only the message of an error reaches the page,
 * so it must never hold a secret.
 */
export type Signer<Name extends keyof SignerMethods> = (
  context: SignerContext,
  ...args: Parameters<SignerMethods[Name]>
) => ReturnType<SignerMethods[Name]> | Promise<ReturnType<SignerMethods[Name]>>

/** All that a signer sees of the wallet. Everything here fails with "Wallet is locked" while it is. */
export interface SignerContext {
  /** Every account in list order. */
  accounts(): readonly WalletAccount[]
  /**
   * Lends an account's secret for the length of one call: `work` gets copies, and they are wiped as soon as it returns
   * or its promise settles. Keys derived from them are the signer's own to wipe. Fails with "Unknown account".
   */
  borrow<Result>(
    accountId: string,
    work: (secret: AccountSecret) => Result | Promise<Result>,
  ): Promise<Result>
  /**
   * Remembers what is costly to derive until the wallet locks or the account is removed; then `wipe` gets it.
   * `name` is the signer's own, such as "near-pq".
   */
  keep<Value>(accountId: string, name: string, make: () => Value, wipe: (value: Value) => void): Value
  /** For signers to count in. Removing an account resets nothing. */
  counters(): UnlockCounters
  /**
   * Where the approved upload is held; this alone answers while the wallet is locked. Whatever opens, locks or changes
   * the wallet puts an empty slot in its place, so an approval that was still being made is dropped too.
   */
  walletUpload(): WalletUploadSlot
  /** What has to outlive the unlock. All tabs share it, and it is open even while the wallet is locked. */
  readonly store: Pick<typeof kvStore, 'get' | 'update' | 'del'>
  /** Opens the stored vault with the password, and fails as that does when it is wrong. */
  confirmPassword(password: string): Promise<unknown>
}

/** What was done since the wallet was unlocked, created or restored, over all accounts. */
export interface UnlockCounters {
  pqSessionSigns: number
}

export interface WalletUploadSlot {
  approval?: WalletUploadApproval | undefined
}

/** The one post whose parts the wallet's own key signs without asking again. Its texts are in lower case. */
export interface WalletUploadApproval {
  readonly address: string
  readonly root: string
  readonly digests: readonly string[]
  readonly kind: number
  readonly ref: string
  /** The parts that were signed. */
  readonly put: Set<number>
  weiLeft: bigint
  readonly maxFeePerGas: bigint
  readonly expires: number
}

export type AccountSecret = HdSecret | ImportedEvmSecret | ImportedSolanaSecret

export interface HdSecret {
  kind: 'hd'
  walletId: string
  /** The account's derivation number, which never changes. */
  derivation: number
  /** 64 bytes. */
  seed: Uint8Array
  /** For the one chain that derives from the words themselves. */
  phrase: string
}

export interface ImportedEvmSecret {
  kind: 'imported-evm'
  /** 32 bytes. */
  key: Uint8Array
}

export interface ImportedSolanaSecret {
  kind: 'imported-solana'
  /** 32 bytes. */
  seed: Uint8Array
}
