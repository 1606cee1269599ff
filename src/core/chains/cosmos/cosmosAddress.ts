import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { toBech32 } from '#lib/encoding/bech32.ts'
import { hash160 } from '#lib/encoding/hash160.ts'

import type { CosmosChain } from './cosmosChains.ts'

/** The address of a compressed public key. */
export function cosmosAddress(
  { hrp, curve }: Pick<CosmosChain, 'hrp' | 'curve'>,
  publicKey: Uint8Array,
): string {
  return toBech32(hrp, curve === 'eth_secp256k1' ? evmAccountId(publicKey) : hash160(publicKey))
}
