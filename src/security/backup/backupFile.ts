// The offline copy of every wallet on the device: the sealed vault, as it is stored or under a password of its own. The
// file holds nothing else, and one password opens it.

import { type FileOutcome, saveTextFile } from '#app/ui/saveTextFile.ts'
import { checkVaultBackup } from '#keyring/core/checkVaultBackup.ts'
import type { VaultBlob } from '#keyring/core/vaultRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { backupT } from './texts.ts'

/** A vault with many wallets has some ten thousand characters. */
const MOST_BYTES = 5_000_000

/** `prefix` begins the file's name, before the date. */
export function saveJsonBackupFile(vault: VaultBlob, prefix = 'zelvar-backup'): Promise<FileOutcome> {
  const day = new Date().toISOString().slice(0, 10)
  return saveTextFile(`${prefix}-${day}.json`, JSON.stringify(vault), 'application/json')
}

/** Reads a vault for `restoreVault`, which the file's password then opens. Refusals are sentences for people. */
export async function readBackupFile(file: Blob): Promise<VaultBlob> {
  const content = file.size > MOST_BYTES ? undefined : await contentOf(file)
  try {
    checkVaultBackup(content)
    return content
  } catch (cause) {
    throw new UserError(backupT('file.notBackup'), { cause })
  }
}

async function contentOf(file: Blob): Promise<unknown> {
  const text = await file.text()
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
