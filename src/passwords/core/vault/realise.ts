// Carries a change of members out: announce a new epoch, close the older ones at that block, grant the new key, and write
// every item again under it. Each pass looks at the chain afresh and takes one step, so a run can stop anywhere.

import { KovraFault } from '#passwords/core/KovraFault.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import type { BucketClient } from '#passwords/core/BucketClient.ts'
import { encodeEntry, mergedEntry } from '#passwords/core/records/entryContent.ts'
import { type EntryRecord, type EntryVersion, versionsOf } from '#passwords/core/records/EntryMerger.ts'
import { type FolderState, currentEpoch, endForMembers, intended } from '#passwords/core/sharing/folder.ts'
import { hasMember } from '#passwords/core/sharing/members.ts'

import {
  applyFolder,
  folderRecord,
  ownBuckets,
  postFolderRecord,
  refreshOwnFolders,
  writeFolder,
} from './folderRecords.ts'
import { retryUnverified, syncFolderEntries } from './readEntries.ts'
import { holdsJobKey, jobValid, plan } from './rotationPlan.ts'
import { sendGrant } from './sendGrant.ts'
import { type RotationJob, type VaultState, unsettled } from './VaultState.ts'
import { WRITES_AT_ONCE, allWritten, writeEntryRecord } from './writeEntries.ts'

interface Run {
  readonly state: VaultState
  readonly id: string
  readonly client: BucketClient
  readonly force: boolean
  hasPlanned: boolean
  hasReadEntries: boolean
}

type Progress = 'more' | 'done'

const SPARE_PASSES = 64

/** Runs for one folder never overlap. */
export async function realise(
  state: VaultState,
  id: string,
  client: BucketClient,
  force = false,
): Promise<void> {
  const start = () => realiseNow({ state, id, client, force, hasPlanned: false, hasReadEntries: false })
  const run = (state.realising.get(id) ?? Promise.resolve()).then(start, start)
  state.realising.set(id, run)
  try {
    await run
  } finally {
    if (state.realising.get(id) === run) state.realising.delete(id)
  }
}

async function realiseNow(run: Run): Promise<void> {
  for (let pass = 0; pass < SPARE_PASSES + 2 * run.state.merger.all(run.id).length; pass++)
    if ((await step(run)) === 'done') return
  throw unsettled()
}

async function step(run: Run): Promise<Progress> {
  const { state, id } = run
  state.assertOpen()
  const round = await state.reader.beginRead(ownBuckets(state))
  await refreshOwnFolders(state, round)
  const folder = state.folders.get(id)
  if (!folder || folder.deleted || folder.owner !== state.me) return finish(run)

  const readEntries = async (): Promise<Progress> => {
    await syncFolderEntries(state, round, folder)
    await retryUnverified(state)
    run.hasReadEntries = true
    return 'more'
  }
  const job = jobFor(run, folder)
  if (!job) {
    const isCollided = state.collided.has(id)
    if ((run.force || isCollided) && !run.hasReadEntries) return readEntries()
    const { epoch: current, closedAt } = currentEpoch(folder)
    const mayMend = closedAt === null && (run.force || isCollided)
    // The device that began to write the items again may be gone.
    const isStale = ({ sup, epoch }: EntryVersion) => sup || (run.force && epoch !== current)
    if (mayMend && (await reseal(run, isStale))) return 'more'
    // One that changed nothing goes on chain too: kept here, it would outrank what another device decides later.
    if ([...state.unposted.values()].includes(id)) await writeFolder(state, id, folder, run.client)
    return finish(run)
  }

  if (job.landed === null) await announce(run, folder, job)
  else if (!job.closed) await cutOff(run, folder, job)
  else if (!run.hasReadEntries) return readEntries()
  else if (!(await grantNext(run, folder, job))) {
    if (await reseal(run, ({ epoch, sup }) => sup || epoch !== job.epoch)) return 'more'
    const left = job.members.find(({ vault }) => !job.granted.includes(vault))
    if (left) throw new KovraFault('noMemberCard', `no card for member ${left.vault}`, { words: left.vault })
    return finish(run)
  }
  return 'more'
}

/** One member whose card can't be found must not keep the key from the others. Answers whether there was one to grant. */
async function grantNext({ state, client }: Run, folder: FolderState, job: RotationJob): Promise<boolean> {
  for (const member of job.members) {
    if (job.granted.includes(member.vault) || !(await state.cardFor(member.vault, member.card))) continue
    await sendGrant(state, folder, member, client)
    job.granted = [...job.granted, member.vault]
    return true
  }
  return false
}

function jobFor(run: Run, folder: FolderState): RotationJob | undefined {
  const { rotations, rng } = run.state
  const known = rotations.get(folder.id)
  // An announcement whose answer was lost is found on chain.
  if (known?.landed === null && holdsJobKey(folder, known)) known.landed = currentEpoch(folder).openedAt
  if (known && jobValid(known, folder)) return known
  const job = plan(folder, known, run.force && !run.hasPlanned && !known, rng)
  run.hasPlanned = true
  if (job) rotations.set(folder.id, job)
  else rotations.delete(folder.id)
  return job
}

async function announce(run: Run, folder: FolderState, job: RotationJob): Promise<void> {
  const { epoch, members } = job
  await run.state.keep?.()
  run.state.assertOpen()
  const key = hexToBytes(job.key)
  const next = { epoch, key, shared: members.length > 0, members, closedAt: null, openedAt: null }
  const announced = { ...folder, policies: intended(folder).policies, epochs: [...folder.epochs, next] }
  const writing = writeFolder(run.state, folder.id, announced, run.client)
  wipe(key)
  job.landed = await writing
  run.hasReadEntries = false
}

/** The cutoff holds here even while it can't be posted. An epoch ends at the block in which the next one was announced. */
async function cutOff({ state, client }: Run, folder: FolderState, job: RotationJob): Promise<void> {
  const epochs = folder.epochs.map((one, at) =>
    one.epoch < job.epoch
      ? { ...one, closedAt: one.closedAt ?? folder.epochs[at + 1]?.openedAt ?? job.landed }
      : one,
  )
  const record = folderRecord(state, folder.sharedId, { ...folder, epochs })
  applyFolder(state, record)
  await postFolderRecord(state, record, client).finally(() => wipe(record.body))
  job.closed = true
}

/** Answers whether there were items to write again. */
async function reseal(run: Run, isStale: (version: EntryVersion) => boolean): Promise<boolean> {
  const { state, id } = run
  // A save that is under way may land under the old key, and must be copied too.
  while (state.writing.size > 0) await Promise.allSettled(state.writing)
  state.assertOpen()
  const folder = state.folder(id)
  const stale = state.merger.live(id).filter((one) => versionsShown(one).some(isStale))
  const missed = () => state.merger.all(id).filter((one) => isDeletionMissed(folder, one))
  const items = (stale.length > 0 ? stale : missed()).slice(0, WRITES_AT_ONCE)
  if (items.length === 0) return false
  await allWritten(items.map((item) => writeAgain(run, item)))
  state.onResealed?.()
  return true
}

/** One revision up and with its old times, the copy loses to any edit that this device hasn't read yet. */
function writeAgain({ state, id, client }: Run, item: EntryRecord): Promise<void> {
  const { op, ts, rev } = item.current
  const content = mergedEntry(item)
  const body = content ? encodeEntry(content.entry, content.changed) : item.current.body
  return writeEntryRecord(state, { op, folder: id, id: item.id, body, ts, rev: rev + 1 }, client)
}

/** Whoever is let in again still has an item that was deleted while they weren't in the folder. */
function isDeletionMissed(folder: FolderState, item: EntryRecord): boolean {
  const { current: deletion, history } = item
  const { epoch: newest, members } = currentEpoch(folder)
  if (deletion.op !== 'del') return false
  // Whoever has only the newer key, or the one that won, sees the copy that was made under it.
  if (deletion.sup || history.some(({ epoch }) => epoch > deletion.epoch)) return true
  if (deletion.epoch === newest) return false
  const readersOf = ({ epoch, block = 0 }: EntryVersion) => {
    const its = folder.epochs.find((one) => one.epoch === epoch)
    // What came after the end that members know counts for none of them.
    return its && block <= (endForMembers(folder, its) ?? Infinity) ? its.members : []
  }
  const older = history.filter(({ epoch }) => epoch < deletion.epoch)
  const isCopy = ({ epoch, ts }: EntryVersion) =>
    epoch === deletion.epoch && older.some((one) => one.ts === ts)
  // A key that the next change of members has overtaken may have reached nobody, unless the item was copied under it.
  const wasSent = older.length === 0 || versionsOf(item).some(isCopy)
  const told = wasSent ? readersOf(deletion) : []
  const shown = history.filter(({ op }) => op === 'put').flatMap(readersOf)
  return members.some(({ vault }) => hasMember(shown, vault) && !hasMember(told, vault))
}

const versionsShown = (item: EntryRecord) => mergedEntry(item)?.sources ?? [item.current]

/** About ten minutes. */
const QUIET_BLOCKS = 1500

/** The device that began a change of members may be gone. Once nothing has come of it for a while, this one goes on. */
export function takeUpAbandoned(state: VaultState, head: number): void {
  for (const folder of state.folderList()) {
    if (folder.owner !== state.me || state.rotations.has(folder.id)) continue
    const { epoch, members, openedAt } = currentEpoch(folder)
    const items = state.merger.live(folder.id)
    const isClosed = folder.epochs.slice(0, -1).every(({ closedAt }) => closedAt !== null)
    const isCopied =
      members.length === 0 ||
      (items.flatMap(versionsShown).every((one) => one.epoch === epoch) &&
        !state.merger.all(folder.id).some((item) => isDeletionMissed(folder, item)))
    // Members who have the new key save under it, however busily.
    const copies = items.filter(({ current }) => current.epoch === epoch && current.writer === state.me)
    const posted = copies.map(({ current }) => current.block ?? 0)
    if (openedAt === null || (isClosed && isCopied) || head - Math.max(openedAt, ...posted) < QUIET_BLOCKS)
      continue
    takeUp(state, folder)
  }
}

/** From the grants on. */
export function takeUp({ rotations }: VaultState, folder: FolderState): void {
  const { epoch, key, members, openedAt } = currentEpoch(folder)
  const job = { folder: folder.id, epoch, key: bytesToHex(key), members, removing: [], adding: [] }
  const closed = folder.epochs.slice(0, -1).every(({ closedAt }) => closedAt !== null)
  rotations.set(folder.id, { ...job, landed: openedAt, closed, granted: [] })
}

function finish({ state, id }: Run): Progress {
  const job = state.rotations.get(id)
  if (job) state.rotated.set(id, job.epoch)
  state.rotations.delete(id)
  state.collided.delete(id)
  return 'done'
}
