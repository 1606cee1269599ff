import { secp256k1 } from '@noble/curves/secp256k1.js'
import { keccak_256 } from '@noble/hashes/sha3.js'

import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { evmAccountId, evmAddress } from '#core/chains/evm/evmAddress.ts'
import { bip32Derive, bip32Master } from '#keyring/core/bip32.ts'
import type { AccountSecret } from '#keyring/worker/context.ts'

/** The key of the account that holds what the agent may trade with. The caller wipes it. */
export function agentVaultKey(secret: AccountSecret): Uint8Array {
  switch (secret.kind) {
    case 'hd': {
      const master = bip32Master(secret.seed)
      const { key, chainCode } = bip32Derive(master, `44'/60'/9001'/${secret.derivation}'/0'`)
      wipe(master.key, master.chainCode, chainCode)
      return key
    }
    case 'imported-evm':
      return relatedKey(secret.key, 'zelvar-agent-vault-v1')
    case 'imported-solana':
      throw new Error('This is a Solana-only account — it has no Monad agent vault')
  }
}

export function agentVaultAddressOf(secret: AccountSecret): string {
  const key = agentVaultKey(secret)
  const address = evmAddress(evmAccountId(secp256k1.getPublicKey(key, false)))
  wipe(key)
  return address
}

/** An imported key has no branches, so its further keys come from a hash of the key and a label. */
function relatedKey(key: Uint8Array, label: string): Uint8Array {
  const source = concatBytes(key, utf8ToBytes(label))
  const digest = keccak_256(source)
  const scalar = (fromBigEndian(digest) % (secp256k1.Point.Fn.ORDER - 1n)) + 1n
  wipe(source, digest)
  return toBigEndian(scalar, 32)
}
