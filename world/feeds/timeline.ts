import type { Clock } from '#world/clock.ts'

/** The visitor, and those whom she follows on every network. */
export const ME = 'alice'
export const PEOPLE = [ME, 'mira', 'kenji'] as const
export type Person = (typeof PEOPLE)[number]

export const displayName = (person: Person) => person.charAt(0).toUpperCase() + person.slice(1)
export const numberOf = (person: Person) => PEOPLE.indexOf(person) + 1

export interface Said {
  id: number
  by: Person
  text: string
  at: number
  isReply?: true
  /** A file at the network's host for pictures. Only Bluesky and Mastodon send it. */
  picture?: string
}

export type Timeline = ReturnType<typeof createTimeline>

/** What was said on one network, newest first. `offset` lets the networks' posts take turns in a merged feed. */
export function createTimeline(clock: Clock, network: string, offset: number) {
  const all: Said[] = []
  const say = (by: Person, text: string, more: Partial<Said> = {}): Said => {
    const said = { id: all.length + 1, by, text, at: clock.now(), ...more }
    all.unshift(said)
    return said
  }
  const ago = (minutes: number) => clock.now() - (minutes + offset) * 60_000
  say('kenji', `今日は ${network} から 🌱`, {
    at: ago(90),
    picture: 'boats.png',
  })
  say('mira', 'Same here!', { at: ago(60), isReply: true })
  say('mira', `Fees & finality, a thread on ${network}.`, { at: ago(10) })
  return { all, say, posted: () => all.filter(({ by }) => by === ME).map(({ text }) => text) }
}

const REMARKS = [
  'Tide’s out. Good morning for a long block.',
  'Anyone else watching fees fall before lunch?',
  'Wrote down my phrase again, on better paper.',
  '船が戻ってきた。',
  'Reading old release notes so that you don’t have to.',
]

/** The next person says the next thing on the next network. */
export function sayMore(timelines: readonly Timeline[]) {
  let said = 0
  return () => {
    timelines[said % timelines.length]?.say(
      said % 2 === 0 ? 'mira' : 'kenji',
      REMARKS[said % REMARKS.length] ?? '',
    )
    said += 1
  }
}

export const dateOf = ({ at }: Said) => new Date(at).toISOString()

export const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
