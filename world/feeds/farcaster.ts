/*
 * Answers three read-only questions about the people of one timeline: whom somebody follows, what
 * somebody has cast, and who has a given username. People are found by number in the first two and
 * by name in the last. Nothing is stored here; each answer is built from the timeline as it
 * stands.
 */
import { createHash } from 'node:crypto'

import type { Service } from '#world/service.ts'

import { displayName, numberOf, PEOPLE, type Person, type Said, type Timeline } from './timeline.ts'

const user = (person: Person) => ({
  fid: numberOf(person),
  username: person,
  displayName: displayName(person),
})
/**
 * Derived from the id alone, so a cast keeps its hash between requests. Replies use the hash of id
 * 1 as their parent.
 */
const hash = (id: number) => `0x${createHash('sha1').update(`cast ${id}`).digest('hex')}`

const cast = ({ id, by, text, at, isReply }: Said) => ({
  hash: hash(id),
  author: user(by),
  text,
  timestamp: at,
  reactions: { count: 3 },
  replies: { count: 1 },
  recasts: { count: 2 },
  ...(isReply && { parentHash: hash(1) }),
})

/** The backend's proxy. Everybody follows everybody else. */
export function farcaster(timeline: Timeline): Service {
  return ({ path, query }) => {
    const isAsked = (person: Person) => numberOf(person) === Number(query.get('fid'))
    if (path === '/v2/following') {
      return Response.json({ result: { users: PEOPLE.filter((person) => !isAsked(person)).map(user) } })
    }
    if (path === '/v2/casts') {
      // A missing limit becomes 0 and gives no casts.
      const casts = timeline.all.filter(({ by }) => isAsked(by)).slice(0, Number(query.get('limit')))
      return Response.json({ result: { casts: casts.map(cast) } })
    }
    if (path !== '/v2/user-by-username') return undefined
    const found = PEOPLE.find((person) => person === query.get('username'))
    return found
      ? Response.json({ result: { user: user(found) } })
      : Response.json({ errors: [{ message: 'No such user' }] }, { status: 404 })
  }
}
