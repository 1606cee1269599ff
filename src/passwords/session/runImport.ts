import { MAX_NAME_BYTES } from '#passwords/core/sharing/members.ts'
import type { CsvImport } from '#passwords/core/tools/importCsv.ts'
import type { KovraVault } from '#passwords/core/vault/KovraVault.ts'

import { kovraErrorText } from './kovraErrorText.ts'
import type { OpenSession } from './OpenSession.ts'

export interface ImportOptions {
  /** For the entries that bring no folder of their own. */
  readonly folderId?: string | null | undefined
  readonly keepFolders?: boolean
  /** Read before each entry. */
  readonly signal?: Pick<AbortSignal, 'aborted'>
  readonly onProgress?: (saved: number, total: number) => void
}

/** The first `saved` entries are in the vault, and stay there whatever came after. */
export interface ImportResult {
  readonly saved: number
  readonly total: number
  readonly error: string | null
}

const REFRESH_EVERY = 10

export async function runImport(
  session: OpenSession,
  { entries }: Pick<CsvImport, 'entries'>,
  { folderId, keepFolders, signal, onProgress }: ImportOptions,
): Promise<ImportResult> {
  const total = entries.length
  let saved = 0
  const saveAll = async (vault: KovraVault) => {
    for (const { entry, folder } of entries) {
      if (signal?.aborted || session.closed) return
      const name = keepFolders ? fitted(folder) : ''
      await vault.put(!name && folderId ? folderId : await folderNamed(vault, name || 'Imported'), entry)
      saved++
      onProgress?.(saved, total)
      if (saved % REFRESH_EVERY === 0) session.refresh()
    }
  }
  const error = await session.write(saveAll).then(() => null, kovraErrorText)
  return { saved, total, error }
}

async function folderNamed(vault: KovraVault, name: string): Promise<string> {
  const own = vault.folderList().find((folder) => folder.owner === vault.me && folder.name === name)
  return own?.id ?? vault.createFolder(name)
}

/** A long name in a script of three bytes a letter would otherwise stop the import at its first entry. */
function fitted(name: string): string {
  const { read } = new TextEncoder().encodeInto(name.trim(), new Uint8Array(MAX_NAME_BYTES))
  return name.trim().slice(0, read).trim()
}
