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
  readonly id: string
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

export function stillIncluded(folder: FolderBody, writer: string): boolean {
  return writer === folder.owner || hasMember(intended(folder).members, writer)
}

/**
 * Whether a write came too late for its epoch. In the closing block itself, only those who stay may write. A member's devices
 * may have accepted different keys: an older one whose end none of them knows takes nothing, as its holders may be removed.
 */
export function afterCutoff(folder: FolderBody, epoch: FolderEpoch, writer: string, block: number): boolean {
  const isMine = folder.ownerCard === null
  if (epoch.closedAt === null) return !isMine && epoch.epoch < currentEpoch(folder).epoch
  if (block < epoch.closedAt) return false
  const next = folder.epochs.find((one) => one.epoch > epoch.epoch)
  if (block > epoch.closedAt || !next) return true
  return writer !== folder.owner && !hasMember(next.members, writer)
}
