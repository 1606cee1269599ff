// What a folder's intents still ask for. Nothing here posts or changes anything.

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { type FolderState, currentEpoch, intended } from '#passwords/core/sharing/folder.ts'
import { type Member, areSameMembers, hasMember } from '#passwords/core/sharing/members.ts'

import type { RotationJob, VaultState } from './VaultState.ts'

export interface UnfinishedRotation extends Pick<RotationJob, 'folder' | 'removing' | 'adding'> {
  readonly step: 'announce' | 'cutoff' | 'grants' | 'reseal'
  /** How many of the folder's items are written again, while some are left. */
  readonly items: { readonly done: number; readonly total: number } | null
}

/**
 * Folders of other owners are skipped, and so is an own one without a job whose intents are
 * already realised. An own folder that has no job but isn't there yet is still listed, at
 * 'announce' and without item counts.
 */
export function unfinishedRotations(state: VaultState): UnfinishedRotation[] {
  return state.folderList().flatMap((folder) => {
    const job = state.rotations.get(folder.id)
    if (folder.owner !== state.me || (!job && realised(folder))) return []
    const live = state.merger.live(folder.id)
    // An item is left while its epoch differs from the job's: of 5 live items with 2 under the new
    // epoch, 3 are left, and `items` says 2 of 5.
    const [total, left] = [live.length, live.filter(({ current }) => current.epoch !== job?.epoch).length]
    const items = job && left > 0 ? { done: total - left, total } : null
    return [{ folder: folder.id, ...changeOf(folder, job), step: stepOf(job), items }]
  })
}

/** Unless forced, an announced epoch with the right members is left to the device that is working on it. */
export function plan(
  folder: FolderState,
  previous: RotationJob | undefined,
  force: boolean,
  rng: RandomBytes,
): RotationJob | undefined {
  // When forced, an announced epoch is enough only if the older ones are closed, too.
  if (force ? realised(folder) : isAnnounced(folder)) return undefined
  // The number goes past the previous job's as well as the folder's: 2 and 3 give 4.
  return {
    folder: folder.id,
    epoch: 1 + Math.max(currentEpoch(folder).epoch, previous?.epoch ?? 0),
    key: bytesToHex(rng(32)),
    members: intended(folder).members,
    ...changeOf(folder, previous),
    landed: null,
    closed: false,
    granted: [],
  }
}

export function jobValid(job: RotationJob, folder: FolderState): boolean {
  const current = currentEpoch(folder)
  if (!areSameMembers(job.members, intended(folder).members)) return false
  // Before it lands, a job has to be ahead of the folder's epoch; afterwards that epoch must be
  // the job's own and still open.
  return job.landed === null ? job.epoch > current.epoch : holdsJobKey(folder, job) && isAnnounced(folder)
}

export function holdsJobKey(folder: FolderState, job: RotationJob): boolean {
  const { epoch, key } = currentEpoch(folder)
  // The number alone doesn't tell, as two devices can announce the same epoch with different keys.
  return epoch === job.epoch && bytesToHex(key) === job.key
}

/**
 * Whoever is in two open epochs is listed twice; `changeOf` drops the duplicates.
 */
export const openMembers = ({ epochs }: FolderState): Member[] =>
  epochs.flatMap(({ closedAt, members }) => (closedAt === null ? members : []))

function isAnnounced(folder: FolderState): boolean {
  const { closedAt, members } = currentEpoch(folder)
  return closedAt === null && areSameMembers(members, intended(folder).members)
}

function realised(folder: FolderState): boolean {
  return isAnnounced(folder) && folder.epochs.slice(0, -1).every(({ closedAt }) => closedAt !== null)
}

/**
 * The previous job's lists are carried over, then filtered by today's intents, so somebody who is
 * shared with again leaves `removing`.
 */
function changeOf(folder: FolderState, job: RotationJob | undefined) {
  const { members } = intended(folder)
  const newcomers = members.filter(({ vault }) => !hasMember(currentEpoch(folder).members, vault))
  const ids = (listed: readonly Member[], earlier: readonly string[] = []) =>
    [...new Set([...listed.map(({ vault }) => vault), ...earlier])].toSorted()
  return {
    removing: ids(openMembers(folder), job?.removing).filter((vault) => !hasMember(members, vault)),
    adding: ids(newcomers, job?.adding).filter((vault) => hasMember(members, vault)),
  }
}

/**
 * Without members there is nothing to grant, so a closed job goes straight to 'reseal'.
 */
function stepOf(job: RotationJob | undefined): UnfinishedRotation['step'] {
  if (!job || job.landed === null) return 'announce'
  if (!job.closed) return 'cutoff'
  return job.granted.length < job.members.length ? 'grants' : 'reseal'
}
