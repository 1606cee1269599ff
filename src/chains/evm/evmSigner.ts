import type { EvmTxRequest } from '#keyring/core/signRequests.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import type { Hex } from '#lib/encoding/hex.ts'

/**
 * Any key that sends and pays for its own transactions: a persona's, a vault's, a session's, a stealth address's or the
 * mail key. `{ address, sign: (transaction) => keyring.mailSignTx(account.id, rotation, transaction) }`
 */
export interface EvmSigner {
  readonly address: Hex
  readonly sign: (transaction: EvmTxRequest) => Promise<Hex>
}

interface OfJob {
  /** The transactions of one job have it in common in the list of payments: they are one row of the history. */
  readonly job?: string | undefined
}

export interface AccountPayer extends OfJob {
  readonly account: Pick<WalletAccount, 'id' | 'evmAddress' | 'kind'>
  readonly keyring: Pick<KeyringCalls, 'signEvmTransaction'>
}

/** Beside a `signer`, `account` only says whose ledger record it is. */
export type EvmPayer =
  | AccountPayer
  | (OfJob & { readonly signer: EvmSigner; readonly account?: AccountPayer['account'] })

export function signerOf(payer: EvmPayer): EvmSigner {
  if ('signer' in payer) return payer.signer
  const { account, keyring } = payer
  return {
    address: account.evmAddress as Hex,
    sign: (transaction) => keyring.signEvmTransaction(account.id, transaction),
  }
}
