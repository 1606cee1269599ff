import type { PackedUserOp } from '#core/chains/evm/userOperation.ts'
import type { PqPublicKey } from '#core/pq/pqPublicKey.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

/** `hot` is the everyday key of the index that was asked for. The address follows from `root` and `hot0`. */
export interface PqAccountInfo {
  readonly address: Hex
  readonly root: PqPublicKey
  readonly hot0: PqPublicKey
  readonly hot: PqPublicKey
  readonly nextHot: PqPublicKey
}

/** Addresses in base58. The vault's id and the keys, of 32 bytes each, in hex without "0x". */
export interface PqSolanaVaultInfo {
  /** The account's ordinary address, which pays the fees. */
  readonly payer: string
  readonly vault: string
  readonly state: string
  readonly vaultId: string
  readonly root: string
  readonly hot0: string
  readonly hot: string
  readonly nextHot: string
}

export interface PqSolanaRotation {
  /** Which everyday key is the present one. */
  readonly hotIndex: number
  /** Unix seconds. */
  readonly validUntil: number
  /** The vault's counter in decimal digits. */
  readonly nonce: string
}

export interface PqSolanaOperation extends PqSolanaRotation {
  /** What the vault runs, with each account named whole, in hex. */
  readonly expandedOp: string
}

export interface PqMethods {
  /** `network` is "monad" or "ethereum". */
  pqAccountInfo(accountId: string, keyIndex: number, network: string): PqAccountInfo
  /** The operation's signature field. `keyIndex` is that of the present everyday key, whichever key signs. */
  signPqUserOp(
    accountId: string,
    operation: PackedUserOp,
    role: number,
    keyIndex: number,
    validUntil: number,
    network: string,
  ): Hex
  pqSolanaInfo(accountId: string, keyIndex: number): PqSolanaVaultInfo
  /** Hex without "0x". */
  signPqSolanaExec(accountId: string, operation: PqSolanaOperation): string
  signPqSolanaRotate(
    accountId: string,
    rotation: PqSolanaRotation,
  ): { signature: string; newHot: string; newIndex: number }
}

export const pq: Family<PqMethods> = {
  pqAccountInfo: ['open', 3],
  signPqUserOp: ['gated', 6],
  pqSolanaInfo: ['open', 2],
  signPqSolanaExec: ['gated', 2],
  signPqSolanaRotate: ['gated', 2],
}
