// A game over what a persona has inscribed. Everything follows from public records, so anybody's standing can be shown.

import {
  KIND_BRETHEL,
  KIND_BRETHEL_POST,
  KIND_JOIN,
  KIND_POST,
  KIND_PROFILE,
  KIND_REPLY,
  KIND_STATEMENT,
} from '#core/social/records/kinds.ts'
import { isoWeekOf, isoWeekRange } from '#core/social/records/isoWeek.ts'

const DAY = 86_400

/** One inscription of the address. */
export interface ActivityEntry {
  readonly kind: number
  /** Without one it hangs off nothing. */
  readonly ref?: string
  /** Unix seconds. */
  readonly timestamp: number
  /**
   * Such an entry gives no XP, no active day and no progress in a quest: `countActivity` and
   * `questsOf` both drop it first.
   */
  readonly retracted: boolean
}

export interface EditionCounts {
  readonly opened: number
  /** Copies of the address's own editions that others collected. */
  readonly collected: number
}

/**
 * These are counted from the entries by `countedAs`. The two that `Scored` adds can't be, and come
 * in through `EditionCounts`.
 */
type Counted = 'posts' | 'replies' | 'keeps' | 'brethelPosts' | 'founded' | 'joined' | 'statements'
type Scored = Counted | 'editionsOpened' | 'copiesCollected'

export interface StandingActivity extends Readonly<Record<Scored, number>> {
  /** Has a profile. */
  readonly lit: boolean
  /** UTC days with at least one inscription, in order. */
  readonly days: readonly number[]
}

export interface RankLevel {
  readonly name: string
  /** The XP at which it starts. */
  readonly at: number
}

export interface Rank extends RankLevel {
  readonly level: number
  /**
   * Undefined at the last level, where `progress` is 1.
   */
  readonly next: RankLevel | undefined
  /** From 0 to 1, towards `next`. */
  readonly progress: number
}

export interface Badge {
  readonly id: BadgeId
  readonly earned: boolean
}

export interface Quest {
  readonly id: QuestId
  readonly goal: number
  /** At most `goal`. */
  readonly done: number
  /** What its actions earn anyway. */
  readonly xp: number
  readonly resets: 'daily' | 'weekly'
}

export interface Standing {
  readonly activity: StandingActivity
  readonly xp: number
  readonly streak: number
  readonly rank: Rank
  readonly badges: readonly Badge[]
  readonly quests: readonly Quest[]
}

/** For each count: the XP that one earns, and how many earn anything. */
export const STANDING_XP: Readonly<Record<Scored, readonly [xp: number, cap: number]>> = {
  posts: [10, 400],
  replies: [4, 600],
  keeps: [6, 300],
  brethelPosts: [8, 500],
  founded: [50, 3],
  joined: [15, 5],
  statements: [12, 52],
  editionsOpened: [25, 40],
  copiesCollected: [5, 400],
}
export const LIT_XP = 40
export const ACTIVE_DAY_XP = 5
const STREAK_DAY_XP = 3
/**
 * In days: a longer streak earns no more than 60 * 3 = 180 XP.
 */
const STREAK_CAP = 60

/**
 * Has to begin at 0 and ascend: `rankOf` takes the last level that is reached, and the one after
 * it as the next.
 */
export const STANDING_LEVELS: readonly RankLevel[] = [
  { name: 'Murren', at: 0 },
  { name: 'Duskel', at: 100 },
  { name: 'Halvorn', at: 300 },
  { name: 'Vestran', at: 700 },
  { name: 'Talmire', at: 1500 },
  { name: 'Zelvar', at: 3000 },
  { name: 'Tavrisk', at: 6000 },
  { name: 'Veltrace', at: 12_000 },
]

interface Feats {
  readonly activity: StandingActivity
  readonly streak: number
  /**
   * Handed in by the caller, because `activity.statements` goes by kind alone and says nothing of
   * signatures.
   */
  readonly signedStatements: number
}

/**
 * Badges look at the uncapped counts. The order of the keys is the order in which `badgesOf` lists
 * them, and `satisfies` keeps the keys literal for `BadgeId`.
 */
const BADGES = {
  'first-words': ({ activity }) => activity.posts >= 1,
  lit: ({ activity }) => activity.lit,
  keeper: ({ activity }) => activity.keeps >= 5,
  sworn: ({ activity }) => activity.joined >= 1 || activity.founded >= 1,
  founder: ({ activity }) => activity.founded >= 1,
  minter: ({ activity }) => activity.editionsOpened >= 1,
  collected: ({ activity }) => activity.copiesCollected >= 10,
  'open-book': ({ signedStatements }) => signedStatements >= 1,
  // Goes by the current streak, so this badge is lost again when the streak breaks.
  seven: ({ streak }) => streak >= 7,
} as const satisfies Record<string, (feats: Feats) => boolean>
export type BadgeId = keyof typeof BADGES

/**
 * `xp` is only shown, and `xpOf` never adds it. It repeats the rates of `STANDING_XP`: three
 * replies at 4 are 12, two Brethel posts at 8 are 16. A rate changed there has to be changed here
 * too.
 */
const QUESTS = {
  'post-today': { goal: 1, counts: ['posts', 'brethelPosts'], xp: 10, resets: 'daily' },
  'reply-3': { goal: 3, counts: ['replies'], xp: 12, resets: 'weekly' },
  'keep-1': { goal: 1, counts: ['keeps'], xp: 6, resets: 'weekly' },
  'brethel-2': { goal: 2, counts: ['brethelPosts'], xp: 16, resets: 'weekly' },
  statement: { goal: 1, counts: ['statements'], xp: 12, resets: 'weekly' },
} as const satisfies Record<
  string,
  { goal: number; counts: readonly Counted[]; xp: number; resets: Quest['resets'] }
>
export type QuestId = keyof typeof QUESTS

/**
 * `KIND_POST` is left out because its field depends on `ref`. `KIND_PROFILE` has no count: it sets
 * `lit`, and its day is an active one.
 */
const FIELD_OF_KIND: ReadonlyMap<number, Counted> = new Map([
  [KIND_REPLY, 'replies'],
  [KIND_BRETHEL_POST, 'brethelPosts'],
  [KIND_BRETHEL, 'founded'],
  [KIND_JOIN, 'joined'],
  [KIND_STATEMENT, 'statements'],
])

function countedAs({ kind, ref = '0x0' }: ActivityEntry): Counted | undefined {
  if (kind !== KIND_POST) return FIELD_OF_KIND.get(kind)
  // Compared as a number, so that "0x0" and 64 zeros are the same. `BigInt` throws on text that is
  // no number, so a `ref` has to be well-formed hex.
  return BigInt(ref) === 0n ? 'posts' : 'keeps'
}

export function countActivity(
  entries: readonly ActivityEntry[],
  { opened, collected }: EditionCounts,
): StandingActivity {
  const live = entries.filter(({ retracted }) => !retracted)
  // Kinds without a field become undefined here and match no count, but their days still enter
  // `days`.
  const fields = live.map(countedAs)
  const count = (field: Counted) => fields.filter((one) => one === field).length
  return {
    posts: count('posts'),
    replies: count('replies'),
    keeps: count('keeps'),
    brethelPosts: count('brethelPosts'),
    founded: count('founded'),
    joined: count('joined'),
    statements: count('statements'),
    lit: live.some(({ kind }) => kind === KIND_PROFILE),
    editionsOpened: opened,
    copiesCollected: collected,
    days: [...new Set(live.map(({ timestamp }) => dayOf(timestamp)))].toSorted((a, b) => a - b),
  }
}

/**
 * Days since the start of 1970, in UTC: 1,767,571,200 seconds, the start of 5 January 2026, give
 * 20,458.
 */
export const dayOf = (unixSeconds: number): number => Math.floor(unixSeconds / DAY)

/** Active days in a row, up to today or yesterday. */
export function streakOf(days: readonly number[], today: number): number {
  const active = new Set(days)
  // A day that has no inscription yet doesn't break the streak. If yesterday has none either, the
  // loop ends at once with 0.
  const last = active.has(today) ? today : today - 1
  let streak = 0
  // For days 5, 6, 8, 9 and 10 with today at 10 it counts 10, 9 and 8, and stops at 7 with a
  // streak of 3.
  while (active.has(last - streak)) streak++
  return streak
}

export function xpOf(activity: StandingActivity, streak: number): number {
  // The cap limits how many count, not the XP: 450 posts earn 400 * 10 = 4000.
  const counted = Object.entries(STANDING_XP).reduce(
    (sum, [field, [xp, cap]]) => sum + xp * Math.min(activity[field as Scored], cap),
    0,
  )
  return (
    counted +
    (activity.lit ? LIT_XP : 0) +
    activity.days.length * ACTIVE_DAY_XP +
    Math.min(streak, STREAK_CAP) * STREAK_DAY_XP
  )
}

export function rankOf(xp: number): Rank {
  // Below the first level the search gives -1, which would find no level; 0 takes the first one
  // instead.
  const level = Math.max(
    0,
    STANDING_LEVELS.findLastIndex(({ at }) => at <= xp),
  )
  const { name, at } = STANDING_LEVELS[level] as RankLevel
  const next = STANDING_LEVELS[level + 1]
  // At 200 XP, between 100 and 300, this is 100 / 200 = 0.5. The bounds matter for XP below 0.
  const progress = next ? Math.min(1, Math.max(0, (xp - at) / (next.at - at))) : 1
  return { level, name, at, next, progress }
}

export function badgesOf(activity: StandingActivity, streak: number, signedStatements: number): Badge[] {
  const feats = { activity, streak, signedStatements }
  return Object.entries(BADGES).map(([id, isEarned]) => ({ id: id as BadgeId, earned: isEarned(feats) }))
}

export function questsOf(entries: readonly ActivityEntry[], nowSeconds: number): Quest[] {
  const today = dayOf(nowSeconds) * DAY
  // Both ranges are in unix seconds. Without a week range, [0, 0] holds no moment at all, so the
  // weekly quests stay at 0.
  const ranges = { daily: [today, today + DAY], weekly: isoWeekRange(isoWeekOf(nowSeconds)) ?? [0, 0] }
  const live = entries.filter(({ retracted }) => !retracted)
  return Object.entries(QUESTS).map(([id, { goal, counts, xp, resets }]) => {
    const [start = 0, end = 0] = ranges[resets]
    // Widened, since `includes` on the literal tuples would refuse the undefined that `countedAs`
    // may return.
    const wanted: readonly unknown[] = counts
    // The end is left out, so an inscription at midnight sharp belongs to the new day alone.
    const done = live.filter(
      (entry) => entry.timestamp >= start && entry.timestamp < end && wanted.includes(countedAs(entry)),
    ).length
    return { id: id as QuestId, goal, done: Math.min(done, goal), xp, resets }
  })
}
