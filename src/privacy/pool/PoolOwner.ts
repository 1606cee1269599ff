import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { OnProgress } from '#lib/outcome.ts'

/** Whose money it is, with the key ring that signs for it. */
export interface PoolOwner {
  readonly account: Pick<WalletAccount, 'id' | 'kind' | 'evmAddress'>
  readonly keyring: Pick<KeyringCalls, 'signEvmTransaction' | 'signTypedData'>
}

export interface PoolSender extends PoolOwner {
  /** What the person confirmed: it is sent once. */
  readonly intent?: object | undefined
  readonly onProgress?: OnProgress | undefined
  /** How long a move inside the pool is followed before it counts as unsure. */
  readonly timeoutMs?: number | undefined
}
