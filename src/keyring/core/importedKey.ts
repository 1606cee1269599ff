import { ed25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { base58ToBytes, bytesToBase58 } from '#lib/encoding/base58.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import type { ImportedKey } from './vaultRecord.ts'

/** The 32 bytes that sign: an EVM private key or a Solana seed. The caller wipes them. */
export function importedKeyBytes({ kind, secret }: Pick<ImportedKey, 'kind' | 'secret'>): Uint8Array {
  if (kind === 'evm') return hexToBytes(secret)
  const whole = base58ToBytes(secret)
  // A key pair is the seed and its public key, which is never trusted.
  const seed = whole.slice(0, 32)
  wipe(whole)
  return seed
}

export function importedKeyAddress(key: Pick<ImportedKey, 'kind' | 'secret'>): string {
  const bytes = importedKeyBytes(key)
  try {
    if (key.kind === 'evm') return evmAddress(evmAccountId(secp256k1.getPublicKey(bytes, false)))
    return bytesToBase58(ed25519.getPublicKey(bytes))
  } finally {
    wipe(bytes)
  }
}
