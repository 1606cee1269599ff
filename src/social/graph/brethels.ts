import { KIND_BRETHEL } from '#core/social/records/kinds.ts'
import {
  type BrethelCharter,
  decodeBrethelCharter,
  encodeBrethelCharter,
} from '#core/social/records/payloads.ts'
import {
  BRETHEL_REGISTRY_TOPIC,
  brethelFeedTopic,
  brethelMembersTopic,
  brethelPnlTopic,
} from '#core/social/records/topics.ts'
import { atMost } from '#lib/atMost.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { outsideWords } from '#lib/format/speaksAsUs.ts'
import { unsent } from '#lib/outcome.ts'
import { remembered } from '#lib/remembered.ts'
import { refuseOurName } from '#security/outgoing/heldBack.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import type { InscribeOptions, InscribeOutcome } from '#social/inscription/inscribePost.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import { collectUnder, countUnder, postById } from '#social/inscription/readPosts.ts'
import { recordText } from '#social/inscription/resolvePost.ts'
import { whatCanBeRead } from '#social/inscription/whatCanBeRead.ts'
import type { Persona } from '#social/personas/Persona.ts'

/** A group. Its id is that of its founding record. */
export interface Brethel {
  readonly id: Hex
  readonly founder: Hex
  readonly info: BrethelCharter
  /** Unix seconds. */
  readonly createdAt: number
}

export interface BrethelSummary extends BrethelCharter {
  readonly id: Hex
  readonly founder: Hex
  readonly createdAt: number
  readonly joins: number
  readonly posts: number
  /** What its members signed for this week, if a screen has reckoned it. */
  readonly signedCents: number | null
}

export type BrethelOrder = 'members' | 'activity' | 'pnl' | 'new'

const KNOWN_TOPICS = 200

/** By id. A charter never changes, so it is read once; one that couldn't be is read again. */
const brethels = new Map<Hex, Promise<Brethel | undefined>>()

/** The outcome's `id` is the new Brethel's. Never throws. */
export async function foundBrethel(
  persona: Persona,
  charter: BrethelCharter,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  try {
    refuseOurName(`${charter.name} ${charter.about}`)
    const text = encodeBrethelCharter(charter)
    // After a reload nobody knows of one that is on its way, and there would be two groups.
    return await inscribeText(persona, KIND_BRETHEL, BRETHEL_REGISTRY_TOPIC, text, {
      once: 'brethel',
      ...options,
    })
  } catch (error) {
    return unsent(error)
  }
}

export function loadBrethel(id: Hex): Promise<Brethel | undefined> {
  return readOnce(id, () => postById(id))
}

/** The newest, in no order: `sortBrethels` gives them one. */
export async function listBrethels(wanted = 60): Promise<BrethelSummary[]> {
  if (!(await inscriptionsLive())) return []
  const records = await collectUnder(BRETHEL_REGISTRY_TOPIC, wanted, isCharter)
  const inTurn = atMost(4)
  return whatCanBeRead(records.map((record) => inTurn(() => summaryOf(record))))
}

export function sortBrethels(list: readonly BrethelSummary[], by: BrethelOrder): BrethelSummary[] {
  const keyOf = ({ joins, posts, signedCents, createdAt }: BrethelSummary) =>
    ({ members: joins, activity: posts, pnl: signedCents ?? -Infinity, new: createdAt })[by]
  return list.toSorted((a, b) => {
    const [one, other] = [keyOf(a), keyOf(b)]
    if (one !== other) return other > one ? 1 : -1
    return a.createdAt - b.createdAt || (a.id < b.id ? -1 : 1)
  })
}

/** A topic is a hash: whose it is shows only by hashing the ids of the Brethels that there are. */
const topics = remembered(async () => {
  const records = (await inscriptionsLive())
    ? await collectUnder(BRETHEL_REGISTRY_TOPIC, KNOWN_TOPICS, isCharter)
    : []
  return {
    feed: new Map<string, Hex>(records.map(({ id }) => [brethelFeedTopic(id), id])),
    pnl: new Map<string, Hex>(records.map(({ id }) => [brethelPnlTopic(id), id])),
  }
}, 120_000)

/** The id of the Brethel in whose feed a post or call stands. */
export async function brethelOfFeedTopic(topic: Hex): Promise<Hex | undefined> {
  return (await topics.read('all')).feed.get(topic.toLowerCase())
}

/** The id of the Brethel for whose board a statement is. */
export async function brethelOfPnlTopic(topic: Hex): Promise<Hex | undefined> {
  return (await topics.read('all')).pnl.get(topic.toLowerCase())
}

const isCharter = ({ inscription, retracted }: InscribedPost) =>
  inscription.kind === KIND_BRETHEL && !retracted

async function summaryOf(record: InscribedPost): Promise<BrethelSummary | undefined> {
  const brethel = await readOnce(record.id, async () => record)
  if (!brethel) return undefined
  const { id, founder, info, createdAt } = brethel
  const [joins, posts] = await Promise.all([
    countUnder(brethelMembersTopic(id)),
    countUnder(brethelFeedTopic(id)),
  ])
  return { id, founder, ...info, createdAt, joins, posts, signedCents: null }
}

function readOnce(
  givenId: Hex,
  find: () => Promise<InscribedPost | undefined>,
): Promise<Brethel | undefined> {
  const id = givenId.toLowerCase() as Hex
  const reading = brethels.get(id) ?? find().then((record) => record && brethelFromRecord(record))
  brethels.set(id, reading)
  const forget = () => brethels.get(id) === reading && brethels.delete(id)
  reading.then((found) => found ?? forget(), forget)
  return reading
}

async function brethelFromRecord(record: InscribedPost): Promise<Brethel | undefined> {
  if (!isCharter(record)) return undefined
  const { id, author, timestamp } = record
  const info = decodeBrethelCharter(await recordText(record))
  if (!info) return undefined
  const shown = { name: outsideWords(info.name) || shortAddress(id), about: outsideWords(info.about) }
  return { id, founder: author, info: { ...info, ...shown }, createdAt: timestamp }
}
