import { base64ToBytes } from '#lib/encoding/base64.ts'
import { isRecord } from '#lib/isRecord.ts'

import type { VaultBlob, VaultKdf } from './vaultRecord.ts'

/** Refuses a file that is no vault, or one that no device should try to open, before anything is stored or hashed. */
export function checkVaultBackup(file: unknown): asserts file is VaultBlob {
  if (
    !isRecord(file) ||
    file['v'] !== 1 ||
    typeof file['nonce'] !== 'string' ||
    typeof file['ct'] !== 'string'
  )
    throw new Error('Not a ZELVAR vault backup')
  checkVaultKdf(file['kdf'])
}

const BOUNDS = { mMiB: [8, 1024], t: [1, 64], p: [1, 16] } as const

/** A file from outside names its own settings, and may not ask for more than a device has. */
export function checkVaultKdf(kdf: unknown): asserts kdf is VaultKdf {
  const settings = isRecord(kdf) ? kdf : {}
  const within = Object.entries(BOUNDS).every(([name, [least, most]]) => {
    const value = settings[name]
    return Number.isInteger(value) && Number(value) >= least && Number(value) <= most
  })
  const saltLength = decodedLength(settings['salt'])
  if (settings['algo'] !== 'argon2id' || !within || saltLength < 16 || saltLength > 64) {
    throw new Error(
      'This vault asks for key-derivation settings outside what ZELVAR allows — it was not made by ZELVAR, or it is damaged.',
    )
  }
}

function decodedLength(base64: unknown): number {
  try {
    return typeof base64 === 'string' ? base64ToBytes(base64).length : 0
  } catch {
    return 0
  }
}
