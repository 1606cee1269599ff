/*
 * Works out who belongs to a Brethel from the joins and invites on chain, and writes or retracts
 * those records. Questions about one address go through `findOwnRecord`, which searches that
 * author's records however much junk there is; the whole list is read from the topic, oldest first
 * and up to a limit. Joining and inviting wait for earlier records, look, and only then write, all
 * under a lock. Leaving and revoking look up the one live record and retract it.
 */
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { isBrethelMember } from '#core/social/records/isBrethelMember.ts'
import { KIND_INVITE, KIND_JOIN } from '#core/social/records/kinds.ts'
import { encodeInvitePost, encodeJoinPost } from '#core/social/records/payloads.ts'
import { brethelInviteTopic, brethelMembersTopic } from '#core/social/records/topics.ts'
import { atMost } from '#lib/atMost.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import { remembered } from '#lib/remembered.ts'
import { withLock } from '#lib/withLock.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { type InscribeOptions, type InscribeOutcome, untilSettled } from '#social/inscription/inscribePost.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import { type RecordList, postsBy, postsUnder, readPage } from '#social/inscription/readPosts.ts'
import { retractPost } from '#social/inscription/retractPost.ts'
import type { Persona } from '#social/personas/Persona.ts'
import { personaAddress } from '#social/personas/personaAddress.ts'
import type { SendOptions } from '#social/personas/sendAsPersona.ts'

import { type Brethel, loadBrethel } from './brethels.ts'
import { findOwnRecord } from './findOwnRecord.ts'

export interface Membership {
  readonly founder: boolean
  readonly joined: boolean
  /** Not looked up for the founder, nor where everybody may join. */
  readonly invited: boolean
  readonly member: boolean
}

export async function brethelMembership(brethel: Brethel, address: Hex): Promise<Membership> {
  const founder = isSame(address, brethel.founder)
  // The two lookups don't depend on each other, so they run together. In a closed Brethel somebody
  // who joined without an invite gets `joined: true` and `member: false`.
  const [join, invite] = await Promise.all([
    findJoin(brethel.id, address),
    brethel.info.open || founder ? undefined : findInvite(brethel, address),
  ])
  const [joined, invited] = [join !== undefined, invite !== undefined]
  const terms = { founder: brethel.founder, open: brethel.info.open }
  return { founder, joined, invited, member: isBrethelMember(terms, address, joined, invited) }
}

const inTurn = atMost(8)
/** One author writes many posts. */
const memberships = remembered((key) => inTurn(() => readMembership(key)), 10_000)

async function readMembership(key: string): Promise<boolean> {
  // Undoes the key that `isMemberOf` builds: id and address in lower case with one space between,
  // which neither of them contains.
  const [id, address] = key.split(' ') as [Hex, Hex]
  const brethel = await loadBrethel(id)
  return brethel !== undefined && (await brethelMembership(brethel, address)).member
}

/** Asked for each author alone: in a list of members, those who joined late could be hidden by junk. */
export const isMemberOf = (id: Hex, address: Hex): Promise<boolean> =>
  memberships.read(`${id} ${address}`.toLowerCase())

const PAGE = 100
/** The most records that are read under one topic. If there are more, most of them are junk. */
const MOST_READ = 10_000

/** The founder, then those who joined first. Who isn't among them may be a member all the same: see `isMemberOf`. */
export async function brethelMembers(brethel: Brethel, max = 1000): Promise<Hex[]> {
  const { id, founder, info } = brethel
  const invites = info.open ? undefined : await invitesOf(founder)
  const joined = new Map<string, Hex>()
  // `invites` is undefined where everybody may join, and then no invite is asked for. The founder
  // is skipped because the result already starts with them.
  for await (const { author, inscription, retracted } of oldestFirst(postsUnder(brethelMembersTopic(id)))) {
    if (retracted || inscription.kind !== KIND_JOIN || isSame(author, founder)) continue
    if (invites && !invites.has(brethelInviteTopic(id, author))) continue
    // Setting a key again keeps its first place in the map, so a second join by the same author
    // neither moves them nor counts twice towards `max`.
    joined.set(author.toLowerCase(), author)
    if (joined.size === max) break
  }
  return [founder, ...joined.values()]
}

// The four below never throw, and give `undefined` when there was nothing to do.

export function joinBrethel(
  persona: Persona,
  id: Hex,
  options: InscribeOptions = {},
): Promise<InscribeOutcome | undefined> {
  return orUnsent(async () => {
    const address = await personaAddress(persona)
    return onceFor(`${id} ${address}`, async () => {
      // Has to come before the search: a join that is still on its way isn't found on chain, and a
      // second one would be written.
      await untilSettled(address, brethelMembersTopic(id))
      if (await findJoin(id, address)) return undefined
      return inscribeText(persona, KIND_JOIN, brethelMembersTopic(id), encodeJoinPost(), options)
    })
  })
}

export function leaveBrethel(
  persona: Persona,
  id: Hex,
  options: SendOptions = {},
): Promise<EvmOutcome | undefined> {
  return orUnsent(async () => {
    const join = await findJoin(id, await personaAddress(persona))
    // Without a live join this gives `undefined` and sends nothing.
    return join && retractPost(persona, join.inscription.root, options)
  })
}

/** Only the founder's own invites count. */
export function inviteToBrethel(
  persona: Persona,
  brethel: Brethel,
  address: Hex,
  options: InscribeOptions = {},
): Promise<InscribeOutcome | undefined> {
  return orUnsent(() =>
    onceFor(`${brethel.id} ${brethel.founder} ${address}`, async () => {
      const topic = brethelInviteTopic(brethel.id, address)
      // Waits for the founder's records and not the persona's, since `findInvite` looks only at
      // what the founder wrote.
      await untilSettled(brethel.founder, topic)
      if (await findInvite(brethel, address)) return undefined
      return inscribeText(persona, KIND_INVITE, topic, encodeInvitePost(), options)
    }),
  )
}

export function revokeBrethelInvite(
  persona: Persona,
  brethel: Brethel,
  address: Hex,
  options: SendOptions = {},
): Promise<EvmOutcome | undefined> {
  return orUnsent(async () => {
    const invite = await findInvite(brethel, address)
    return invite && retractPost(persona, invite.inscription.root, options)
  })
}

/** Leaving takes back one record, so there must be no second one: not from another tab either. */
const onceFor = <Ended>(subject: string, write: () => Promise<Ended>): Promise<Ended> =>
  withLock(`zelvar-brethel ${subject.toLowerCase()}`, write)

const findJoin = (id: Hex, address: Hex) => findOwnRecord(address, brethelMembersTopic(id), KIND_JOIN)

const findInvite = ({ id, founder }: Brethel, address: Hex) =>
  findOwnRecord(founder, brethelInviteTopic(id, address), KIND_INVITE)

/** The topics of all live invites that the founder has written, for whichever Brethel. */
async function invitesOf(founder: Hex): Promise<ReadonlySet<string>> {
  const topics = new Set<string>()
  // Invites to other Brethels get in too, but do no harm: the topic is made from both the group's
  // id and the address, so they don't match here.
  for await (const { inscription, retracted } of oldestFirst(postsBy(founder)))
    if (!retracted && inscription.kind === KIND_INVITE) topics.add(inscription.ref.toLowerCase())
  return topics
}

/**
 * Pages come newest first and end just before the cursor, so each is asked for by its upper end
 * and then reversed. With 250 records the cursors are 100, 200 and 250, and the last page holds
 * 50. The count is taken once, so records added during the walk are not seen.
 */
async function* oldestFirst(list: RecordList): AsyncGenerator<InscribedPost> {
  const count = Math.min(Number(await list.count()), MOST_READ)
  for (let from = 0; from < count; from += PAGE) {
    const end = Math.min(count, from + PAGE)
    const { items } = await readPage(list, end - from, end)
    if (items.length === 0) return
    yield* items.toReversed()
  }
}

async function orUnsent<Ended>(work: () => Promise<Ended>) {
  try {
    // The `await` matters: a promise returned as it is would reject outside this `try`.
    return await work()
  } catch (error) {
    return unsent(error)
  }
}

/**
 * Addresses come in checksum form from records and in lower case from keys, so they are compared
 * without regard to case.
 */
function isSame(one: string, other: string): boolean {
  return one.toLowerCase() === other.toLowerCase()
}
