import type { EvmTxRequest } from '#keyring/core/signRequests.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

/** A post of several parts from the wallet's own key, and the most that its gas may cost in all. */
export interface WalletUploadRequest {
  root: Hex
  digests: readonly Hex[]
  kind: number
  ref: Hex
  maxSpend: bigint
  maxFeePerGas: bigint
}

type PersonaSigns = (accountId: string, persona: number, transaction: EvmTxRequest) => Hex

/** `persona` is 0 to 15, or `WALLET_PERSONA` for the account's own key. */
export interface SocialMethods {
  socialAddress(accountId: string, persona: number): Hex
  /** Calls of the inscription contract, without value. Not for the wallet's own key. */
  socialSignTx: PersonaSigns
  signSocialWalletPost(accountId: string, transaction: EvmTxRequest): Hex
  /** Asks once; `socialWalletUploadTx` then signs each part of that post once, and its publication. */
  signSocialWalletUpload(accountId: string, upload: WalletUploadRequest): void
  socialWalletUploadTx(accountId: string, transaction: EvmTxRequest): Hex
  /** With a root, only if that is the approved post. */
  endSocialWalletUpload(root?: string): void
  signSocialWithdraw: PersonaSigns
  signSocialEditionTx: PersonaSigns
  signSocialGliskTx: PersonaSigns
  signLensLogin(accountId: string, persona: number, chainId: number, text: string): Hex
  signLensTx: PersonaSigns
  signLensWithdraw: PersonaSigns
}

export const social: Family<SocialMethods> = {
  socialAddress: ['open', 2],
  socialSignTx: ['open', 3],
  signSocialWalletPost: ['gated', 2],
  signSocialWalletUpload: ['gated', 2],
  socialWalletUploadTx: ['open', 2],
  endSocialWalletUpload: ['open', 1],
  signSocialWithdraw: ['gated', 3],
  signSocialEditionTx: ['gated', 3],
  signSocialGliskTx: ['gated', 3],
  signLensLogin: ['gated', 4],
  signLensTx: ['gated', 3],
  signLensWithdraw: ['gated', 3],
}
