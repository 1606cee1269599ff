import { secp256k1 } from '@noble/curves/secp256k1.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'

import { SECP_BRANCHES, secpKey } from './chainKeys.ts'

/** An account's EVM key from the 64-byte seed of its phrase. The caller wipes the key. */
export function deriveEvmKey(
  seed: Uint8Array,
  derivation: number,
): { privateKey: Uint8Array; address: string } {
  const privateKey = secpKey(seed, SECP_BRANCHES.evm, derivation)
  return { privateKey, address: evmAddress(evmAccountId(secp256k1.getPublicKey(privateKey, false))) }
}
