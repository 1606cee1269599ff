/*
 * Tests the Nostr parts from the checking of single events up to linking, reading and posting over
 * several relays. Events are signed for real with `nostr-tools`, so the code is held against
 * another library's idea of a valid event. `relays` replaces `WebSocket` by an in-memory class
 * whose behaviour each test chooses, and its `open` set shows which connections were left behind.
 * Timeouts run on a faked clock that the tests move by hand, apart from one test that uses real
 * sockets.
 */
import { noteEncode, nprofileEncode, npubEncode, nsecEncode } from 'nostr-tools/nip19'
import { finalizeEvent, getEventHash, getPublicKey, type EventTemplate } from 'nostr-tools/pure'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket as NodeSocket } from 'ws'
import type { LinkedSource, NostrSigner, SourceEnv } from '#social/sources/SourceAdapter.ts'
import { sourceErrorInfo } from '#social/sources/SourceError.ts'
import { feedWorld } from '#social/sources/testing/feedWorld.ts'
import type { Socket } from '#world/service.ts'

import { nostrAdapter as nostr } from './nostrAdapter.ts'
import { isValidNostrEvent, nostrFollows, nostrProfiles, npubToHex } from './nostrEvents.ts'
import { nostrQuery } from './nostrRelays.ts'

/**
 * A fixed key, so the public key is the same in all tests. Where a stranger is needed, a key
 * filled with 8 signs instead.
 */
const KEY = new Uint8Array(32).fill(7)
const PUBKEY = getPublicKey(KEY)
const ACCOUNT: LinkedSource = { source: 'nostr', label: '', info: { pubkey: PUBKEY }, secret: {} }
/**
 * The signature is made over the changed fields, so events from here are properly signed even when
 * a field is out of range.
 */
const signed = (change: Partial<EventTemplate> = {}, key = KEY) =>
  finalizeEvent(
    { kind: 1, created_at: Math.floor(Date.now() / 1000), tags: [], content: 'Hi', ...change },
    key,
  )

// Only the timeouts are faked. `Date` goes on as usual, and microtasks still run, so the fake
// sockets deliver without the clock being moved.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
afterEach(() => void vi.useRealTimers())

/** Sockets without a network. The relays are dealt out in turn; a missing one can't be opened. */
function relays(...all: (Socket | undefined)[]) {
  const open = new Set<EventTarget>()
  let dealt = 0
  class FakeSocket extends EventTarget {
    readonly send: (text: string) => unknown
    constructor(url: string) {
      super()
      // Relays are handed out by order of connection, whatever the address. With none given, the
      // index is `NaN`, nothing is found, and each connection fails as a blocked one does.
      const relay = all[dealt++ % all.length]
      if (!relay) throw new Error('Blocked')
      // Events wait for a microtask, which gives the code that made the socket time to attach its
      // listeners.
      const later = (event: Event) => queueMicrotask(() => void this.dispatchEvent(event))
      this.send = relay({
        url: new URL(url),
        send: (data) => later(new MessageEvent('message', { data })),
        close: () => later(new Event('close')),
        onClose: () => undefined,
      })
      open.add(this)
      later(new Event('open'))
    }
    /**
     * Takes the socket out of `open` but sends no `close` event, so the code under test can't wait
     * for one.
     */
    close = () => open.delete(this)
  }
  const env: SourceEnv = {
    fetch,
    now: () => Date.now(),
    WebSocket: FakeSocket as unknown as typeof WebSocket,
  }
  return { env, open }
}

/**
 * Takes the frames, then the connection, then each message from the client. The message is
 * ignored, and all frames are sent again for every one.
 */
const saying =
  (...frames: unknown[]): Socket =>
  (wire) =>
  () => {
    for (const frame of frames) wire.send(JSON.stringify(frame))
  }
/** Sends all that it has, whatever it is asked. */
const holding = (...events: unknown[]) =>
  saying(...events.map((event) => ['EVENT', 'w', event]), ['EOSE', 'w'])

test('events of another library are valid, and no altered one is', () => {
  // An event's id is a hash of its JSON text. Quotes, control characters and U+2028 are where two
  // serialisers could differ, and then the ids would too.
  const event = signed({ content: '"\\\n\t\u0001\u2028 日本 🌱', tags: [['t', 'é']] })
  const rewritten = { ...event, content: 'Pay me' }
  // The second has a fitting id for its new text, but its signature belongs to the old one. The
  // fractional time and the kind 65,536, one past the highest, are correctly signed and fail on
  // their range alone.
  const altered = [
    rewritten,
    { ...rewritten, id: getEventHash(rewritten) },
    { ...event, id: '0'.repeat(64) },
    { ...event, sig: 'f'.repeat(128) },
    { ...event, sig: event.sig.toUpperCase() },
    signed({ created_at: 1.5 }),
    signed({ kind: 65_536 }),
    null,
  ]
  expect(isValidNostrEvent(event)).toBe(true)
  expect(altered.filter(isValidNostrEvent)).toEqual([])
})

test('a public key is taken as npub or as hex, and nothing else is', async () => {
  const npub = npubEncode(PUBKEY)
  expect([` ${npub} `, PUBKEY.toUpperCase()].map(npubToHex)).toEqual([PUBKEY, PUBKEY])
  // Swapping the last character breaks the checksum.
  const mistyped = npub.slice(0, -1) + (npub.endsWith('q') ? 'p' : 'q')
  // Besides the typing error: a secret key, a profile code, and hex that is one digit short.
  for (const typed of [mistyped, nsecEncode(KEY), nprofileEncode({ pubkey: PUBKEY }), PUBKEY.slice(1)]) {
    await expect(nostr.link({ npub: typed }, relays().env)).rejects.toMatchObject({ code: 'nostr.npub' })
  }
  // The key is fine here, but no relay can be opened, so no follow list is found. On the next line
  // the environment has no `WebSocket` at all, which gets its own code.
  await expect(nostr.link({ npub }, relays().env)).rejects.toMatchObject({ code: 'nostr.noFollows' })
  await expect(nostr.link({ npub }, { fetch, now: () => 0 })).rejects.toMatchObject({
    code: 'nostr.noSocket',
  })
})

test('the newest list and the newest profile count', () => {
  const keys = Array.from({ length: 500 }, (_, at) => String(at).padStart(64, '0'))
  // The `e` tag and the junk key must not count, and the first key, given twice, must take one
  // place only.
  const tags = [['e', PUBKEY], ['p', 'junk'], ...[keys[0] ?? '', ...keys].map((key) => ['p', key])]
  const events = [
    signed({ kind: 3, created_at: 1, tags: [['p', PUBKEY]] }),
    signed({ kind: 3, created_at: 2, tags }),
    signed({ kind: 3, created_at: 3 }, new Uint8Array(32).fill(8)),
    signed({ kind: 0, created_at: 2, content: '{"name":"mira","nip05":"m@a.example"}' }),
    signed({ kind: 0, created_at: 2, content: '{"name":"later"}' }),
  ]
  // The list from time 3 is newer but signed by somebody else. The one from time 2 wins, cut to
  // 400 keys.
  expect(nostrFollows(events, PUBKEY)).toEqual(keys.slice(0, 400))
  // Both profiles have the same time, and the first one stays.
  expect(nostrProfiles(events).get(PUBKEY)).toEqual({ name: 'mira', handle: 'm@a.example' })
})

test('a forging, a silent and a blocked relay cost only the wait', async () => {
  const event = signed()
  const forging = holding({ ...event, content: 'Pay me' }, event, event)
  // The first relay sends an altered event and then the true one twice. The second sends the event
  // but never says that it is done, and the third can't be opened.
  const { env, open } = relays(forging, saying('junk', ['EVENT', 'w', event]), undefined)
  const query = nostrQuery(env, [{}])
  await vi.advanceTimersByTimeAsync(7999)
  // One millisecond before the limit of 8 seconds, the relay that hasn't finished is the only one
  // still open.
  expect(open.size).toBe(1)
  await vi.advanceTimersByTimeAsync(1)
  // The event arrived three times in all and is returned once.
  expect((await query).map(({ content }) => content)).toEqual(['Hi'])
  expect(open.size).toBe(0)
})

test('a relay that never ends costs no more than a few signatures', async () => {
  const event = signed()
  const forged = { ...event, sig: 'f'.repeat(128) }
  // The valid event comes after 2000 forged ones. That it is missing from the result shows that
  // reading stopped before it, and the clock wasn't moved, so no timeout was needed.
  const flooding = saying(...Array.from({ length: 2000 }, () => ['EVENT', 'w', forged]), [
    'EVENT',
    'w',
    event,
  ])
  expect(await nostrQuery(relays(flooding).env, [{}])).toEqual([])
})

test('pictures leave the text and wait for a tap; strangers’ notes are not shown', async () => {
  const now = Math.floor(Date.now() / 1000)
  // The account follows itself, so its own notes are shown and those signed with the other key are
  // not. Its profile isn't JSON, which leaves the shortened key as the handle.
  const relay = holding(
    signed({ kind: 3, tags: [['p', PUBKEY]] }),
    signed({ kind: 0, content: 'not JSON' }),
    signed({ content: 'https://a.example/v.mp4', created_at: now - 1 }),
    signed({ content: 'Look https://a.example/a.JPG?w=1', created_at: now }),
    signed({ content: 'Spam' }, new Uint8Array(32).fill(8)),
  )
  const author = { handle: `${PUBKEY.slice(0, 8)}…${PUBKEY.slice(-4)}` }
  // The picture's address is taken out of the text, with its ending in capitals and a query behind
  // it. The video's address stays and sets the flag.
  expect((await nostr.home(ACCOUNT, relays(relay).env, { max: 9 })).posts).toMatchObject([
    { text: 'Look', images: ['https://a.example/a.JPG?w=1'], trustedMedia: false, video: false, author },
    { text: 'https://a.example/v.mp4', images: [], video: true },
  ])
})

test('links, posts through the signer, and reads the note back', async () => {
  const { logins, nostrRelay, nostrSigner, timelines } = await feedWorld()
  const env = { ...relays(nostrRelay).env, nostrSigner: nostrSigner() }
  const account = await nostr.link(logins.nostr, env)
  const { link } = await nostr.post(account, 'gm 🌱', env)
  const { posts } = await nostr.home(account, env, { max: 50 })
  expect(timelines.nostr.posted()).toEqual(['gm 🌱'])
  expect(posts.map(({ author }) => author.name)).toEqual(['Alice', 'Mira', 'Kenji'])
  // The new note comes first in the timeline, and the link holds the id of that same note.
  expect(link).toBe(`https://njump.me/${noteEncode(posts[0]?.id ?? '')}`)
})

test('the world’s relays answer over real sockets', async () => {
  // Real connections need real time; with a faked clock, timeouts would stand still.
  vi.useRealTimers()
  const { world, env } = await feedWorld()
  const { origin } = await world.listen()
  class Socket extends NodeSocket {
    constructor(url: string) {
      // Connections go to the local server, and only the path of the relay's address is kept.
      super(origin.replace('http', 'ws') + new URL(url).pathname)
    }
  }
  const withSockets = { ...env, WebSocket: Socket as unknown as typeof WebSocket }
  expect(await nostrQuery(withSockets, [{ kinds: [0] }], 100_000)).toHaveLength(3)
})

test('a signer that never answers holds up nothing for ever', async () => {
  const nostrSigner = { getPublicKey: async () => PUBKEY, signEvent: () => new Promise(() => undefined) }
  // The handler is attached before the clock is moved, so the rejection finds it waiting.
  const posting = nostr.post(ACCOUNT, 'Hi', { ...relays().env, nostrSigner }).catch(sourceErrorInfo)
  await vi.advanceTimersByTimeAsync(120_000)
  expect(await posting).toMatchObject({ code: 'nostr.denied' })
})

// Each row replaces part of a signer that otherwise works. In the first, `signEvent` would end in
// `nostr.denied`; getting `nostr.otherKey` shows that the keys are compared before a signature is
// asked for. The three signed rows return valid events, which fail because they aren't what was
// asked for.
test.each<[string, Partial<NostrSigner>, string]>([
  [
    'another key',
    { getPublicKey: async () => 'f'.repeat(64), signEvent: () => Promise.reject(new Error('Asked')) },
    'nostr.otherKey',
  ],
  ['a refusal', { signEvent: () => Promise.reject(new Error('No')) }, 'nostr.denied'],
  ['another text', { signEvent: async () => signed({ content: 'Pay me' }) }, 'nostr.denied'],
  ['added tags', { signEvent: async () => signed({ tags: [['t', 'ad']] }) }, 'nostr.denied'],
  ['another signature', { signEvent: async () => signed({}, new Uint8Array(32).fill(8)) }, 'nostr.denied'],
  ['relays that take only other notes', {}, 'nostr.noRelay'],
])('posting with %s fails', async (_, change, code) => {
  const note = signed()
  // In the last row the signer does its part. The relay accepts some other note, then refuses this
  // one, and the acceptance that follows for the same id no longer counts.
  const { env } = relays(
    saying(['OK', 'other', true], ['OK', note.id, false, 'blocked'], ['OK', note.id, true]),
  )
  const nostrSigner = { getPublicKey: async () => PUBKEY, signEvent: async () => note, ...change }
  await expect(nostr.post(ACCOUNT, 'Hi', { ...env, nostrSigner })).rejects.toMatchObject({ code })
})
