import type { BrethelCharter } from '#core/social/records/payloads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { InscribeOptions, InscribeOutcome } from '#social/inscription/inscribePost.ts'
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

/** The outcome's `id` is the new Brethel's. */
export async function foundBrethel(
  persona: Persona,
  charter: BrethelCharter,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  throw new Error(`Not built yet: ${persona.persona} ${charter.name} ${typeof options.intent}`)
}

export async function loadBrethel(id: Hex): Promise<Brethel | undefined> {
  throw new Error(`Not built yet: ${id}`)
}

/** The newest, in no order: `sortBrethels` gives them one. */
export async function listBrethels(wanted = 60): Promise<BrethelSummary[]> {
  throw new Error(`Not built yet: ${wanted}`)
}

export function sortBrethels(list: readonly BrethelSummary[], by: BrethelOrder): BrethelSummary[] {
  throw new Error(`Not built yet: ${list.length} ${by}`)
}

/** Whose feed, or whose board of statements, a ref is. */
export async function brethelOfFeedTopic(topic: Hex): Promise<Hex | undefined> {
  throw new Error(`Not built yet: ${topic}`)
}

export async function brethelOfPnlTopic(topic: Hex): Promise<Hex | undefined> {
  throw new Error(`Not built yet: ${topic}`)
}
