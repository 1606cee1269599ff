import type { EvmTxRequest, SignedAuthorization } from '#keyring/core/signRequests.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

export interface EvmMethods {
  /** The signed transaction, ready to be broadcast. */
  signEvmTransaction(accountId: string, transaction: EvmTxRequest): Hex
  /** "0x" and hex digits are signed as bytes, anything else as text. */
  signPersonalMessage(accountId: string, message: string): Hex
  /** Takes the typed data as JSON. Refuses what would hand over control of the account. */
  signTypedData(accountId: string, typedDataJson: string): Hex
  /** For the wallet's own flows only: the two kinds of typed data that act on the account itself. */
  signAccountOperation(accountId: string, typedDataJson: string): Hex
  signAuthorization(accountId: string, contract: Hex, chainId: number, nonce: number): SignedAuthorization
  agentSessionAddress(accountId: string, rotation: number): Hex
  /** Signs the 32 bytes as they are. Nobody is asked: the policy on the chain bounds what a session key can do. */
  agentSessionSignDigest(accountId: string, rotation: number, digest: Hex): Hex
  agentSessionSignTransaction(accountId: string, rotation: number, transaction: EvmTxRequest): Hex
  agentVaultAddress(accountId: string): Hex
  signVaultEvmTransaction(accountId: string, transaction: EvmTxRequest): Hex
  signVaultAuthorization(
    accountId: string,
    contract: Hex,
    chainId: number,
    nonce: number,
  ): SignedAuthorization
}

export const evm: Family<EvmMethods> = {
  signEvmTransaction: ['gated', 2],
  signPersonalMessage: ['gated', 2],
  signTypedData: ['gated', 2],
  signAccountOperation: ['gated', 2],
  signAuthorization: ['gated', 4],
  agentSessionAddress: ['open', 2],
  agentSessionSignDigest: ['open', 3],
  agentSessionSignTransaction: ['open', 3],
  agentVaultAddress: ['open', 1],
  signVaultEvmTransaction: ['gated', 2],
  signVaultAuthorization: ['gated', 4],
}
