import { asRecord } from '#lib/asValue.ts'
import { isHex32, isId } from '#passwords/core/formats.ts'

import { type FolderEpoch, epochJson, parseEpochs } from './epochs.ts'
import { type Membership, type ShareIntent, parseIntents, replayIntents } from './intents.ts'
import { type Policy, type Rights, hasMember, isPolicy } from './members.ts'

/** What a vault writes into its own bucket about a folder that it owns or has accepted. */
export interface FolderBody {
  readonly name: string
  readonly owner: string
  /** The fingerprint that the owner's card is pinned to; `null` in the owner's own record. */
  readonly ownerCard: string | null
  readonly rights: Rights
  readonly policy: Policy | null
  readonly policies: Membership['policies']
  /** Only in this vault: a member's deletion leaves the owner's folder alone. */
  readonly deleted: boolean
  /** Ascending and never empty; the last one takes the writes. */
  readonly epochs: readonly FolderEpoch[]
  readonly intents: readonly ShareIntent[]
}

export interface FolderState extends FolderBody {
  /** In this vault only. */
  readonly id: string
  /** In records and grants. Whoever knows it can offer a folder of their own under it. */
  readonly sharedId: string
  /** Revision and body digest of the record whose name and settings are in force. */
  readonly rev: number
  readonly sha: string
  /** Epochs that lost a collision. Their entries are still read, up to their cutoff. */
  readonly superseded: readonly FolderEpoch[]
}

export function folderJson(folder: FolderBody) {
  const { name, owner, ownerCard, rights, policy, policies, deleted, epochs, intents } = folder
  return { name, owner, ownerCard, rights, policy, policies, deleted, epochs: epochs.map(epochJson), intents }
}

export function parseFolder(value: unknown): FolderBody | undefined {
  const { name, owner, ownerCard, rights, policy, policies, deleted, intents, ...rest } = asRecord(value)
  const epochs = parseEpochs(rest['epochs'])
  if (typeof name !== 'string' || !isId(owner) || !epochs?.length) return undefined
  return {
    name,
    owner,
    ownerCard: isHex32(ownerCard) ? ownerCard : null,
    rights: rights === 'read' ? 'read' : 'write',
    policy: isPolicy(policy) ? policy : null,
    policies: Object.fromEntries(
      Object.entries(asRecord(policies)).flatMap(([vault, one]) => (isPolicy(one) ? [[vault, one]] : [])),
    ),
    deleted: deleted === true,
    epochs,
    intents: parseIntents(intents),
  }
}

export function currentEpoch({ epochs }: FolderBody): FolderEpoch {
  const current = epochs.at(-1)
  if (!current) throw new Error('a folder has at least one epoch')
  return current
}

/** Who should be in the folder. A member's record has no intents, and follows its newest grant. */
export function intended(folder: FolderBody): Membership {
  if (folder.intents.length > 0) return replayIntents(folder.intents)
  return { members: currentEpoch(folder).members, policies: folder.policies }
}

/** Read by nobody but `me`, nor about to be. */
export const isPrivate = (folder: FolderBody, me: string): boolean =>
  folder.owner === me && !currentEpoch(folder).shared && intended(folder).members.length === 0

export function stillIncluded(folder: FolderBody, writer: string): boolean {
  return writer === folder.owner || hasMember(intended(folder).members, writer)
}

/** Whether whoever reads `inner`, now or soon, may read `outer`, too. */
export const isWithin = (inner: FolderBody, outer: FolderBody): boolean =>
  [inner.owner, ...intended(inner).members.map(({ vault }) => vault)].every((vault) =>
    stillIncluded(outer, vault),
  )

/** The current key was given to somebody whom the owner has removed since. */
export const isKeyHeldByRemoved = (folder: FolderBody): boolean =>
  currentEpoch(folder).members.some(({ vault }) => !hasMember(intended(folder).members, vault))

/** One may only hold the key that lost this epoch's number, and all write again whatever they have saved after its end. */
export function endForMembers({ superseded }: FolderState, { epoch, closedAt }: FolderEpoch): number | null {
  const lost = superseded.flatMap((one) => (one.epoch === epoch ? (one.closedAt ?? []) : []))
  return closedAt === null ? null : Math.min(closedAt, ...lost)
}

/**
 * Whether a write came too late for its epoch. Whoever is removed, or may only read from then on, writes nothing from the
 * block on in which the next epoch was announced; the others may still write in the closing block. Where a member's devices
 * have accepted different keys, and none knows where the older one ended, that one takes nothing: its holders may have been
 * removed.
 */
export function afterCutoff(folder: FolderBody, epoch: FolderEpoch, writer: string, block: number): boolean {
  const next = folder.epochs.find((one) => one.epoch > epoch.epoch)
  const isMine = folder.ownerCard === null
  const closedAt = epoch.closedAt ?? (next && !isMine ? 0 : Infinity)
  const goesOn = next?.members.some(({ vault, rights }) => vault === writer && rights === 'write')
  return goesOn || (next && writer === folder.owner)
    ? block > closedAt
    : block >= Math.min(closedAt, next?.openedAt ?? Infinity)
}
