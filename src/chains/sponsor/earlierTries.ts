// One nonce, one payment: what was signed for the relay before the next payment, and whether that takes its place.

import { groupBy } from '#lib/groupBy.ts'
import { UserError } from '#lib/UserError.ts'

import type { NonceFate } from './lookAtRelayed.ts'
import type { NextPayment } from './nextPayment.ts'
import { isOver, type Relayed, type RelayedList } from './relayedList.ts'
import { gaslessT as t } from './texts.ts'

/** By then a node that keeps logs has those of what was included. */
const LOGGED_MS = 5 * 60_000

type LookAt<Item> = (item: Item) => Promise<NonceFate>

/** Before a payment that takes no nonce from here: only the same one could be made twice. */
export async function findSame<Item extends Relayed>(
  list: RelayedList<Item>,
  next: NextPayment,
  lookAt: LookAt<Item>,
): Promise<Item | undefined> {
  const isSame = await sameAs(list, next)
  const open = (await list.read()).some(isSame) ? await findOpen(list, next, lookAt) : undefined
  return open && isSame(open) ? open : undefined
}

/**
 * The open one whose nonce the next payment takes. An earlier try of it gives way, and so does what counts as not sent. Another
 * payment that is on its way goes first.
 */
export async function replacedBy<Item extends Relayed>(
  list: RelayedList<Item>,
  next: NextPayment,
  lookAt: LookAt<Item>,
  goFirst: (other: Item) => Promise<unknown>,
): Promise<{ readonly open: Item; readonly firstTry: string | undefined } | undefined> {
  const isSame = await sameAs(list, next)
  const isOthers = (one: Item | undefined) =>
    one !== undefined && one.request !== undefined && !isOver(one) && !isSame(one)
  let open = await findOpen(list, next, lookAt)
  if (open && isOthers(open)) {
    await goFirst(open)
    open = await findOpen(list, next, lookAt)
    if (isOthers(open)) throw new UserError(t('earlierFirst'), { code: 'earlier-open' })
  }
  return open && { open, firstTry: isSame(open) ? list.firstTryOf(open) : undefined }
}

/** Without a hash nobody can tell for sure. */
export const earlierLanded = (hash: string | undefined): UserError =>
  new UserError(hash ? t('earlierLanded', { hash: hash.slice(0, 10) }) : t('earlierUsed'), {
    code: 'earlier-landed',
  })

const earlierUnread = () => new UserError(t('earlierUnread'), { code: 'earlier-open' })

/** Picks what the next payment repeats, or is a new try of. */
async function sameAs<Item extends Relayed>(
  { find, firstTryOf }: RelayedList<Item>,
  { callDigest, inPlaceOf }: NextPayment,
): Promise<(one: Item) => boolean> {
  const lost = inPlaceOf === undefined ? undefined : await find(inPlaceOf)
  return (one) =>
    one.callDigest === callDigest || (lost !== undefined && firstTryOf(one) === firstTryOf(lost))
}

/** Whether it has used the nonce, as far as anybody can tell. */
const mayBe = (fate: NonceFate, id: string) =>
  fate.is === 'used' || (fate.is === 'landed' && fate.hadEffect && fate.id === id)

/**
 * What can still land. Throws when that can't be told, and once when the same payment as the next one has landed unseen, or
 * may have where no node says.
 */
async function findOpen<Item extends Relayed>(
  list: RelayedList<Item>,
  next: NextPayment,
  lookAt: LookAt<Item>,
): Promise<Item | undefined> {
  const [all, isSame] = await Promise.all([list.read(), sameAs(list, next)])
  // Home may have told of an earlier try that landed while the person was changing it.
  const isNews = (one: Item) => isSame(one) && (!one.isTold || list.idOf(one) === next.inPlaceOf)
  let open: Item | undefined
  for (const [nonce, tries] of groupBy(all, (one) => one.nonce)) {
    const [newest] = tries
    const isSettled = newest.settledAtMs !== undefined
    if (isSettled && !tries.some(isNews)) continue
    const fate = await lookAt(newest)
    if (fate.is === 'expired') continue
    if (fate.is === 'open' && !isSettled && !open) {
      open = newest
      continue
    }
    // A node may be behind what another has said.
    if (fate.is === 'open' || fate.is === 'unreadable') throw earlierUnread()
    const same = tries.find((one) => isSame(one) && mayBe(fate, list.idOf(one)))
    const isUnread = fate.is === 'used' && Date.now() - newest.atMs <= LOGGED_MS
    if (isUnread && same) throw earlierUnread()
    if (isUnread) continue
    await list.settle(nonce, same)
    if (same) throw earlierLanded('hash' in fate ? fate.hash : undefined)
  }
  return open
}
