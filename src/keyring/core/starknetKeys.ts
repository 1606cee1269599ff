import { Point, grindKey } from '@scure/starknet'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'

import { SECP_BRANCHES, SecpKeys } from './chainKeys.ts'

const BRANCH = { name: 'Starknet', path: "44'/9004'/0'/0" }

export interface StarknetKey {
  /** 32 bytes. The caller wipes them. */
  privateKey: Uint8Array
  /** The x coordinate of the public point. */
  publicKey: bigint
}

/** A wallet's Starknet keys, all of which come from the EVM key of its account 0. */
export class StarknetKeys {
  readonly #keys: SecpKeys

  constructor(walletKeys: SecpKeys) {
    const evmKey = walletKeys.at(SECP_BRANCHES.evm, 0)
    // Other wallets pass the key on as a number, which loses its leading zero bytes.
    const start = evmKey.findIndex((byte) => byte !== 0)
    this.#keys = new SecpKeys(evmKey.subarray(start))
    wipe(evmKey)
  }

  at(derivation: number): StarknetKey {
    if (!Number.isInteger(derivation) || derivation < 0)
      throw new Error('index must be a non-negative integer')
    const child = this.#keys.at(BRANCH, derivation)
    const scalar = BigInt(`0x${grindKey(child)}`)
    wipe(child)
    return { privateKey: toBigEndian(scalar, 32), publicKey: Point.BASE.multiply(scalar).toAffine().x }
  }

  wipe(): void {
    this.#keys.wipe()
  }
}

export function starknetKey(seed: Uint8Array, derivation: number): StarknetKey {
  const walletKeys = new SecpKeys(seed)
  const keys = new StarknetKeys(walletKeys)
  try {
    return keys.at(derivation)
  } finally {
    keys.wipe()
    walletKeys.wipe()
  }
}
