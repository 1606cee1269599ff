// A transport routes, hands in what needs the person, and encodes the answer; it never reviews, signs or records anything
// itself.

import type { IncomingRequest } from '#guard/requests/siteRequest.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/**
 * `account` and `chain` are bound when the call is queued. Only a connect may come without an account: it gets the one
 * that is active at that moment.
 */
export interface SiteCall extends IncomingRequest {
  /** Unique among all transports. A call whose id is still queued is ignored. */
  readonly id: string
  /** From `grantKeyOf`. A WalletConnect proposal has none until its session exists. */
  readonly grantKey: string | undefined
  /** What WalletConnect knows of the site. */
  readonly peer?: SitePeer | undefined
  /** The transport's own dangers, translated. They stand before the description's and need the same tick. */
  readonly dangers?: readonly string[] | undefined
  /** Why the request can only be rejected, such as an `AccountResolution`'s error. */
  readonly refusal?: string | undefined
  /** Shown on the sheet instead of being answered: the person can try again or reject. */
  readonly staysOnFailure?: boolean | undefined
  /** Carries out an approved connect: stores the connection or opens the session. The grant is created afterwards. */
  readonly connect?: ((account: WalletAccount) => Connected | Promise<Connected>) | undefined
  /**
   * Hands the site its answer, and throws when that failed. It is then called again with the same answer; the request
   * itself never runs twice.
   */
  readonly deliver: (answer: SiteAnswer) => void | Promise<void>
}

export interface SitePeer {
  readonly name: string
  readonly icon?: string | undefined
  readonly badge: 'verified' | 'unverified' | 'mismatch'
}

export interface Connected {
  readonly result: unknown
  /** In place of the call's. */
  readonly grantKey?: string | undefined
}

/**
 * Results by method:
 * - EVM: the signature or the transaction's hash
 * - `solana_signMessage`: `{ signature (base64), publicKey }`
 * - `solana_signTransaction`: `{ transaction, signature }`, both base64; `solana_signAllTransactions`: a list of those
 * - `solana_signAndSendTransaction`: `{ signature (base58), publicKey }`
 * - NEAR: `nearOutcome` or a list of them, `{ signedTxB64, hashB58 }`, `{ accountId, publicKey, signature, state? }`
 */
export type SiteAnswer =
  | { readonly is: 'result'; readonly result: unknown }
  | { readonly is: 'rejected' }
  /** `message` is a sentence of our own, fit for the site. */
  | { readonly is: 'failed'; readonly message: string }
