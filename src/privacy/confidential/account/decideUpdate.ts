import { foundByAny } from '#chains/agreed.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { UserError } from '#lib/UserError.ts'
import type { PendingEntry } from '#privacy/confidential/ConfidentialVersion.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'

import { accountView, openEntry } from './openPendingEntries.ts'
import { type UpdatePlan, planUpdate } from './planUpdate.ts'
import type { OpenAccount } from './readConfidentialAccount.ts'
import { type NotePlace, findNote } from './readNote.ts'
import { UnreadableNotesError } from './UnreadableNotesError.ts'

export interface DecidedUpdate {
  readonly read: OpenAccount
  readonly plan: Extract<UpdatePlan, { is: 'go' }>
}

/**
 * Plans one update and throws for everything but a go. What it would pass over for good is read again from every node:
 * one that answers wrongly must not talk anybody into destroying a payment.
 */
export async function decideUpdate(
  chain: ChainDescriptor,
  keys: ConfidentialKeys,
  read: OpenAccount,
  amount: bigint,
  confirmedSkips: readonly bigint[],
  whose: 'yours' | 'tavrisk' = 'yours',
): Promise<DecidedUpdate> {
  const plan = planUpdate(read.view.available, read.unconsumed, amount, confirmedSkips)
  if (plan.is === 'ask') throw new UnreadableNotesError(plan.entries, whose)
  if (plan.is === 'refuse') throw new UserError(plan.reason)
  if (plan.skips.length === 0) return { read, plan }
  const again = new Map<bigint, PendingEntry>()
  for (const entry of plan.skips) {
    const place = read.places.find(({ index }) => index === entry.index)
    const readable = place && (await readElsewhere(chain, keys, entry, place))
    if (readable) again.set(entry.index, readable)
  }
  if (again.size === 0) return { read, plan }
  const unconsumed = read.unconsumed.map((entry) => again.get(entry.index) ?? entry)
  const view = accountView(keys, read.state, read.context, unconsumed)
  return decideUpdate(chain, keys, { ...read, unconsumed, view }, amount, confirmedSkips, whose)
}

/** What is passed over is lost, so slow nodes get their time. */
const PATIENCE_MS = 30_000

/** The entry if some node has a note that opens; `undefined` once two nodes agree that it doesn't, or the only one. */
async function readElsewhere(
  chain: ChainDescriptor,
  keys: ConfidentialKeys,
  entry: PendingEntry,
  place: NotePlace,
): Promise<PendingEntry | undefined> {
  let notes = 0
  const open = async (one: ChainDescriptor) => {
    const note = await findNote(one, place)
    if (!note) return undefined
    notes += 1
    const opened = openEntry(keys, entry.index, entry.packed, note)
    return opened.kind === 'note' ? opened : undefined
  }
  const readable = await foundByAny(chain, open, PATIENCE_MS).catch(() => undefined)
  if (!readable && notes < Math.min(2, chain.rpcs.length)) throw new UserError(t('noSecondNode'))
  return readable
}
