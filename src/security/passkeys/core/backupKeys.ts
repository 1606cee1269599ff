// A passkey's secret gives everything that its backup needs: under whose name it lies on Monad, and what opens it.

import { secp256k1 } from '@noble/curves/secp256k1.js'
import { scryptAsync } from '@noble/hashes/scrypt.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'

/** Monad. */
export const BACKUP_CHAIN_ID = 143
export const RESTORE_PASSWORD_MIN = 8

export interface BackupKeys {
  /** Signs what is written. The caller wipes it. */
  ownerKey: Uint8Array
  /** The address that the backup lies under. */
  owner: Hex
  sealKey: Hex
  /** Binds the sealed wallet to its place: the owner, then the chain id in eight bytes. */
  aad: Hex
}

export function deriveBackupKeys(secret: Uint8Array, chainId = BACKUP_CHAIN_ID): BackupKeys {
  if (secret.length < 32) throw new Error('Passkey PRF output too short — refusing to derive a backup key.')
  const hashed = (label: string) => sha256(concatBytes(secret, utf8ToBytes(label)))
  for (let tries = 0; tries < 8; tries++) {
    const ownerKey = hashed(`zelvar-backup-owner-v1/${tries}`)
    if (!secp256k1.utils.isValidSecretKey(ownerKey)) continue
    const owner = evmAddress(evmAccountId(secp256k1.getPublicKey(ownerKey, false))) as Hex
    const aad = `${owner.toLowerCase()}${chainId.toString(16).padStart(16, '0')}` as Hex
    return { ownerKey, owner, sealKey: bytesTo0x(hashed('zelvar-backup-seal-v1')), aad }
  }
  throw new Error('Could not derive a backup key')
}

/** With a restore password the passkey alone no longer opens the backup. Takes about a second. */
export async function restorePasswordKey(sealKey: Hex, password: string, salt: Uint8Array): Promise<Hex> {
  if (password.length < RESTORE_PASSWORD_MIN)
    throw new UserError(`The restore password needs at least ${RESTORE_PASSWORD_MIN} characters.`)
  if (salt.length !== 16) throw new Error('salt must be 16 bytes')
  const stretched = await scryptAsync(utf8ToBytes(password.normalize('NFKC')), salt, {
    N: 2 ** 17,
    r: 8,
    p: 1,
    dkLen: 32,
  })
  try {
    return bytesTo0x(sha256(concatBytes(hexToBytes(sealKey), stretched, utf8ToBytes('zelvar-backup-pw-v1'))))
  } finally {
    wipe(stretched)
  }
}
