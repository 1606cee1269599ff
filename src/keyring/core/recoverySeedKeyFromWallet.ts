import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { type Bip32Node, bip32Derive, bip32Master } from '#keyring/core/bip32.ts'

/** The salt of the password manager's own derivations. */
export const KOVRA_SALT = 'RUZIRE-FENIX-k7'

/** The 32 bytes with which a wallet's phrase recovers a password vault. The caller wipes them. */
export function recoverySeedKeyFromWallet(walletSeed: Uint8Array, vaultIndex = 0): Uint8Array {
  if (!Number.isInteger(vaultIndex) || vaultIndex < 0 || vaultIndex > 0x7fffffff)
    throw new Error('vault index must be an integer in [0, 2^31-1]')
  if (walletSeed.length < 16 || walletSeed.length > 64) throw new Error('wallet seed must be 16-64 bytes')
  const master = bip32Master(walletSeed)
  const node = recoveryNode(master, vaultIndex)
  try {
    return hkdfSha256(node.key, { salt: KOVRA_SALT, info: 'kovra/v1/recovery/wallet' })
  } finally {
    wipe(master.key, master.chainCode, node.key, node.chainCode)
  }
}

function recoveryNode(master: Bip32Node, vaultIndex: number): Bip32Node {
  try {
    return bip32Derive(master, `44'/60'/9005'/${vaultIndex}'/1'`)
  } catch {
    wipe(master.key, master.chainCode)
    throw new Error('recovery derivation failed')
  }
}
