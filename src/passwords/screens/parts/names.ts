import { shortAddress } from '#lib/format/address.ts'
import type { FolderSummary } from '#passwords/session/KovraState.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

export const shortId = (id: string, ends = 6): string => shortAddress(id, ends, ends)

/** The vault stores the names that it gives by itself in English. Any other name stays. */
export const shownFolderName = (name: string): string =>
  ['Personal', 'Imported', 'a shared folder'].includes(name) ? localizeKovraText(name) : name

export const folderChoices = (folders: readonly FolderSummary[]) =>
  folders.map(({ id, name }) => ({ id, text: shownFolderName(name) }))
