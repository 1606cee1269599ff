import { shortAddress } from '#lib/format/address.ts'
import { outsideWords } from '#lib/format/speaksAsUs.ts'
import type { Grant } from '#passwords/core/sharing/grant.ts'
import { itemsT } from '#passwords/screens/items/texts.ts'
import type { FolderSummary } from '#passwords/session/KovraState.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

export const shortId = (id: string, ends = 6): string => shortAddress(id, ends, ends)

/** The vault stores the names that it gives by itself in English. Any other name stays. */
export const shownFolderName = (name: string): string =>
  ['Personal', 'Imported', 'a shared folder'].includes(name) ? localizeKovraText(name) : name

/** Somebody else has named it. */
export const offeredFolderName = ({ name, from }: Pick<Grant, 'name' | 'from'>): string =>
  shownFolderName(outsideWords(name)) || shortId(from)

/** Whoever picks a folder sees that others read it, and whose it is where that one has the name of another. */
export function folderChoices(folders: readonly FolderSummary[]) {
  const textOf = ({ name, shared }: FolderSummary) =>
    shared ? itemsT('sharedFolder', { name: shownFolderName(name) }) : shownFolderName(name)
  return folders.map((folder) => {
    const text = textOf(folder)
    const isTaken = !folder.mine && folders.some((one) => one !== folder && textOf(one) === text)
    return { id: folder.id, text: isTaken ? `${text} · ${shortId(folder.owner)}` : text }
  })
}
