/*
 * Runs a Nostr relay over signed events and a timeline. What people say in the timeline is signed
 * and stored when a client next asks, and notes that the visitor publishes go back into the
 * timeline. The set of stored posts keeps these two directions from doubling a post. Keys derive
 * from names, so the signer and the relay agree on who is who.
 */
import { matchFilter, type Filter } from 'nostr-tools/filter'
import { finalizeEvent, getPublicKey, verifyEvent, type Event, type EventTemplate } from 'nostr-tools/pure'

import type { Socket } from '#world/service.ts'

import { nostrKey } from './logins.ts'
import { displayName, ME, PEOPLE, type Person, type Said, type Timeline } from './timeline.ts'

const pubkeyOf = (person: Person) => getPublicKey(nostrKey(person))

/** One store behind all relays. It takes only events whose id and signature hold. */
export function nostr(timeline: Timeline, now: number) {
  const signed = (by: Person, kind: number, content: string, tags: string[][] = [], at = now) =>
    finalizeEvent({ kind, content, tags, created_at: Math.floor(at / 1000) }, nostrKey(by))
  // Kind 3 is the visitor's list of follows, one p tag for each person; kind 0 is a profile.
  const events: Event[] = [
    signed(
      ME,
      3,
      '',
      PEOPLE.map((person) => ['p', pubkeyOf(person)]),
    ),
    ...PEOPLE.map((name) => signed(name, 0, JSON.stringify({ name, display_name: displayName(name) }))),
  ]
  const stored = new Set<Said>()
  // Has to run before a query is matched, or posts added to the timeline since the last one would
  // be absent.
  const storeWhatWasSaid = () => {
    for (const said of timeline.all.filter((one) => !stored.has(one))) {
      stored.add(said)
      events.push(signed(said.by, 1, said.text, said.isReply ? [['e', '0'.repeat(64)]] : [], said.at))
    }
  }
  // Sorting newest first makes the limit keep the latest events; without a limit all stay. The
  // sort works on the filtered copy, so the store keeps its order.
  const matching = (filter: Filter) =>
    events
      .filter((event) => matchFilter(filter, event))
      .sort((a, b) => b.created_at - a.created_at)
      .slice(0, filter.limit)
  const take = (event: Event): [isTaken: boolean, why: string] => {
    if (!verifyEvent(event)) return [false, 'invalid: bad id or signature']
    if (events.some(({ id }) => id === event.id)) return [true, 'duplicate: already have this event']
    events.push(event)
    // The visitor's own note is marked as stored at once, since it is already in events and would
    // otherwise be signed a second time at the next query.
    if (event.kind === 1 && event.pubkey === pubkeyOf(ME)) stored.add(timeline.say(ME, event.content))
    return [true, '']
  }

  const relay: Socket = (wire) => (text) => {
    const send = (...frame: unknown[]) => wire.send(JSON.stringify(frame))
    const frame = JSON.parse(text) as ['EVENT', Event] | ['REQ' | 'CLOSE', string, ...Filter[]]
    if (frame[0] === 'EVENT') return send('OK', frame[1].id, ...take(frame[1]))
    const [type, subscription, ...filters] = frame
    // A query is answered once from the store and nothing is pushed later, so CLOSE has nothing to
    // end.
    if (type !== 'REQ') return
    storeWhatWasSaid()
    for (const event of filters.flatMap(matching)) send('EVENT', subscription, event)
    send('EOSE', subscription)
  }
  /** What an extension with this person's key would put on the page. */
  const signer = (person: Person = ME) => ({
    getPublicKey: async () => pubkeyOf(person),
    signEvent: async (template: EventTemplate) => finalizeEvent(template, nostrKey(person)),
  })
  return { relay, signer }
}
