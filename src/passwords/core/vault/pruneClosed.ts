import { type EntryVersion, versionsOf } from '#passwords/core/records/EntryMerger.ts'
import { type FolderState, afterCutoff } from '#passwords/core/sharing/folder.ts'

import type { VaultState } from './VaultState.ts'

/** Only the owner knows when the losing one of two keys was closed, so a member writes again what they saved under it. */
export const isUnderLostKey = (state: VaultState, { owner }: FolderState, writer: string, sup: boolean) =>
  sup && writer === state.me && owner !== state.me

/** Drops what landed after its epoch's cutoff, as every vault does. What this one wrote unaware of it is written again. */
export function pruneClosed(state: VaultState, folder: FolderState): void {
  if (folder.superseded.length === 0 && folder.epochs.length === 1) return
  const isLate = ({ epoch, sup, writer, block }: EntryVersion) => {
    if (isUnderLostKey(state, folder, writer, sup)) return true
    const candidates = (sup ? folder.superseded : folder.epochs).filter((one) => one.epoch === epoch)
    if (block === undefined || candidates.length === 0) return false
    return candidates.every((one) => afterCutoff(folder, one, writer, block))
  }
  for (const item of state.merger.all(folder.id))
    for (const version of versionsOf(item)) {
      const { op, epoch, rev, ts, writer, body } = version
      if (writer === state.me && isLate(version))
        state.lateWrites.add({ op, folder: folder.id, epoch, id: item.id, rev, ts, writer, body })
    }
  state.merger.prune(folder.id, isLate)
}
