// Nothing is stored about an account's relics. They are found again by deriving its tags and asking the vault for each.

import { agreed } from '#chains/agreed.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { encodeReceiveCode } from '#core/privacy/relics/relicCodes.ts'
import { type RelicBranch, RELIC_SCAN_GAP, relicSlotTag } from '#core/privacy/relics/relicSecrets.ts'
import { UserError } from '#lib/UserError.ts'

import { relicsT as t } from './texts.ts'
import { type RelicRecord, type TagState, readRelic, readTagStates } from './vault.ts'

export interface HeldRelic extends RelicRecord {
  /** The place of the derived tag that holds it. */
  readonly slot: number
  readonly branch: RelicBranch
}

export interface ScanResult {
  /** The oldest first. */
  readonly relics: readonly HeldRelic[]
  /** The first slot of each branch that was never used; `undefined` when none is left. */
  readonly nextSlot: number | undefined
  readonly nextReceive: number | undefined
}

interface BranchScan {
  readonly relics: readonly HeldRelic[]
  readonly next: number | undefined
}

interface VaultReads {
  readonly readRelic: typeof readRelic
  readonly readTagStates: typeof readTagStates
}

const VAULT: VaultReads = { readRelic, readTagStates }
const RELIC_SCAN_BATCH = 10
const RELIC_SCAN_MAX_SLOTS = 2000

/** `root` is the `secret` of the account's own confidential keys. */
export async function scanRelics(root: bigint): Promise<ScanResult> {
  const [own, received] = await Promise.all([scanRelicBranch(root, 'slot'), scanRelicBranch(root, 'recv')])
  return {
    relics: [...own.relics, ...received.relics].toSorted((a, b) => (a.relicId < b.relicId ? -1 : 1)),
    nextSlot: own.next,
    nextReceive: received.next,
  }
}

export async function scanRelicBranch(
  root: bigint,
  branch: RelicBranch,
  vault: VaultReads = VAULT,
): Promise<BranchScan> {
  const relics: HeldRelic[] = []
  let next: number | undefined
  let freeInARow = 0
  for (let first = 0; first < RELIC_SCAN_MAX_SLOTS; first += RELIC_SCAN_BATCH) {
    const tags = Array.from({ length: RELIC_SCAN_BATCH }, (_, at) => relicSlotTag(root, first + at, branch))
    const states = await vault.readTagStates(tags)
    for (const [at, tag] of tags.entries()) {
      const state = states[at] as TagState
      const slot = first + at
      if (isFree(state, branch)) {
        next ??= slot
        freeInARow += 1
        if (freeInARow === RELIC_SCAN_GAP) return { relics, next }
        continue
      }
      freeInARow = 0
      for (const relicId of branch === 'slot' ? [state.sealed, state.passed] : [state.passed]) {
        const relic = relicId === 0n ? null : await vault.readRelic(relicId)
        if (relic?.tag === tag) relics.push({ ...relic, slot, branch })
      }
    }
  }
  return { relics, next }
}

function isFree({ sealed, passed, spent }: TagState, branch: RelicBranch): boolean {
  // Anybody can seal something under a tag that was handed out. That must not use it up.
  return !spent && passed === 0n && (branch === 'recv' || sealed === 0n)
}

/** For what the account seals or claims. A tag that was used once is never used again, so it may refuse. */
export async function nextOwnTag(root: bigint, vault = VAULT): Promise<{ slot: number; tag: bigint }> {
  const slot = await nextFree(root, 'slot', vault)
  return { slot, tag: relicSlotTag(root, slot, 'slot') }
}

/** The same until somebody has passed a relic to it. */
export async function nextReceiveCode(root: bigint, vault = VAULT): Promise<{ code: string; slot: number }> {
  const slot = await nextFree(root, 'recv', vault)
  return { code: encodeReceiveCode(relicSlotTag(root, slot, 'recv')), slot }
}

async function nextFree(root: bigint, branch: RelicBranch, vault: VaultReads): Promise<number> {
  const { next } = await scanRelicBranch(root, branch, vault)
  if (next === undefined) throw new UserError(t('noSlotLeft'), { code: 'no-slot-left' })
  if (next > 0) await assertUsed(relicSlotTag(root, next - 1, branch), branch, vault)
  return next
}

/**
 * A scan finds only what lies close behind used tags. So no single node is believed that the one before is used: what
 * came to a place far out would never be found again.
 */
async function assertUsed(tag: bigint, branch: RelicBranch, vault: VaultReads): Promise<void> {
  const ask = async (one: ChainDescriptor) => {
    const [state] = await vault.readTagStates([tag], evmClient(one))
    return state !== undefined && !isFree(state, branch)
  }
  const isUsed = await agreed(monadChain(), ask, { ifSplit: () => false })
  if (!isUsed) throw new UserError(t('placeUnsure'), { code: 'nodes-disagree' })
}
