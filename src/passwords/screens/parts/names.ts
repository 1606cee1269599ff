import { shortAddress } from '#lib/format/address.ts'
import { itemsT } from '#passwords/screens/items/texts.ts'
import type { FolderSummary } from '#passwords/session/KovraState.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

export const shortId = (id: string, ends = 6): string => shortAddress(id, ends, ends)

/** The vault stores the names that it gives by itself in English. Any other name stays. */
export const shownFolderName = (name: string): string =>
  ['Personal', 'Imported', 'a shared folder'].includes(name) ? localizeKovraText(name) : name

/** Whoever picks a folder sees that others read it. */
export const folderChoices = (folders: readonly FolderSummary[]) =>
  folders.map((folder) => {
    const name = shownFolderName(folder.name)
    return { id: folder.id, text: folder.shared ? itemsT('sharedFolder', { name }) : name }
  })
