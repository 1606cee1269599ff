import { attempt } from '#lib/attempt.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import type { VaultBlob, VaultKdf } from './vaultRecord.ts'

/** Refuses a file that is no vault, or one that no device should try to open, before anything is stored or hashed. */
export function checkVaultBackup(file: unknown): asserts file is VaultBlob {
  if (
    !isRecord(file) ||
    file['v'] !== 1 ||
    typeof file['nonce'] !== 'string' ||
    typeof file['ct'] !== 'string'
  )
    throw new UserError('Not a ZELVAR vault backup')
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
  const { salt } = settings
  const saltLength = (typeof salt === 'string' && attempt(() => base64ToBytes(salt).length)) || 0
  if (settings['algo'] !== 'argon2id' || !within || saltLength < 16 || saltLength > 64) {
    throw new UserError(
      'This vault asks for key-derivation settings outside what ZELVAR allows — it was not made by ZELVAR, or it is damaged.',
    )
  }
}
