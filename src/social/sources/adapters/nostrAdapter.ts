/*
 * Reads recent notes by the accounts a Nostr key follows, and publishes notes that a signer
 * extension has signed. Linking turns the typed key into hex and keeps it in `info` with an empty
 * `secret`; reading and posting both start from that stored key. A read asks the relays in up to
 * three rounds, each needing the one before: the follow list, the notes of those authors, then the
 * profiles of those who wrote.
 */
import { NOSTR } from '#config/deployment/feeds.ts'
import { asText } from '#lib/asValue.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { pageSize } from '#social/sources/askSource.ts'
import { sanitizeTimeline } from '#social/sources/sanitizeSourcePost.ts'
import {
  nowSeconds,
  type LinkedSource,
  type SourceAdapter,
  type SourceEnv,
} from '#social/sources/SourceAdapter.ts'
import { SourceError } from '#social/sources/SourceError.ts'
import { newestFirst, type RawSourcePost } from '#social/sources/SourcePost.ts'

import {
  isValidNostrEvent,
  KIND,
  nostrFollows,
  nostrProfiles,
  noteId,
  npubToHex,
  type NostrEvent,
  type NostrProfile,
} from './nostrEvents.ts'
import { nostrPublish, nostrQuery } from './nostrRelays.ts'

const HOSTS = { mediaHosts: null, linkHosts: [NOSTR.viewer] }
const WEEK_SECONDS = 7 * 86_400
const MAX_PROFILES = 200
const SIGNER_MS = 120_000
// Links are cut out first and looked at one by one: a single pattern would let a long note stall the page.
const LINK = /https:\/\/[^\s<>"']+/gi
const IMAGE = /^.+\.(png|jpe?g|gif|webp)(\?.*)?/i
const VIDEO = /\.(mp4|mov|webm)\b/i

/** Knows only the public key. Posting is left to a signer extension. */
export const nostrAdapter = {
  id: 'nostr',
  name: 'Nostr',
  fields: [{ key: 'npub' }],
  maxChars: 2000,
  metered: false,
  canPost: (env) => Boolean(env.nostrSigner && env.WebSocket),

  // An account without follows is turned down here, because `home` would have nothing to show for
  // it.
  async link(fields, env): Promise<LinkedSource> {
    const typed = asText(fields['npub']).trim()
    const pubkey = npubToHex(typed)
    if (!pubkey) throw new SourceError('nostr.npub')
    if ((await followsOf(env, pubkey)).length === 0) throw new SourceError('nostr.noFollows')
    return { source: 'nostr', label: `${typed.slice(0, 12)}…`, info: { pubkey }, secret: {} }
  },

  async home({ info }, env, { max }) {
    const follows = await followsOf(env, asText(info['pubkey']))
    if (follows.length === 0) return { posts: [] }
    const now = nowSeconds(env)
    // Asks for twice `max`, since `rawPost` drops replies after they have arrived.
    const filter = {
      kinds: [KIND.note],
      authors: follows,
      limit: pageSize(2 * max, 200),
      since: now - WEEK_SECONDS,
    }
    // Relays may send valid events by other authors, so the filter is applied again here.
    const notes = (await nostrQuery(env, [filter])).filter(({ pubkey }) => follows.includes(pubkey))
    const authors = [...new Set(notes.map(({ pubkey }) => pubkey))].slice(0, MAX_PROFILES)
    // With no notes there are no authors to ask about, and the round trip is skipped.
    const profiles = nostrProfiles(
      authors.length > 0 ? await nostrQuery(env, [{ kinds: [KIND.profile], authors }], 5000) : [],
    )
    const items = notes.map((note) => rawPost(note, profiles.get(note.pubkey)))
    // Sorting comes before the cut, as the relays' answers arrive in no useful order.
    return { posts: newestFirst(sanitizeTimeline('nostr', items, HOSTS, now)).slice(0, max) }
  },

  // Silence and refusal differ: a silent relay may still have taken the note. With three relays
  // reached, one refusing and two silent, `accepted` is 0 and `silent` is 2, which gives the plain
  // error. If each one reached refuses, or none is reached, it is `nostr.noRelay`.
  async post({ info }, text, env) {
    const note = await signNote(env, asText(info['pubkey']), text)
    const { accepted, silent } = await nostrPublish(env, note)
    if (accepted === 0 && silent > 0) throw new Error('No relay has answered.')
    if (accepted === 0) throw new SourceError('nostr.noRelay')
    return { link: notePage(note.id) }
  },
} satisfies SourceAdapter

async function followsOf(env: SourceEnv, pubkey: string): Promise<string[]> {
  return nostrFollows(
    await nostrQuery(env, [{ kinds: [KIND.follows], authors: [pubkey], limit: 3 }], 6000),
    pubkey,
  )
}

async function signNote(env: SourceEnv, pubkey: string, content: string): Promise<NostrEvent> {
  const signer = env.nostrSigner
  if (!signer) throw new SourceError('nostr.noSigner')
  // The extension may hold another key than the linked one, so this is asked before anything is
  // signed.
  if ((await fromSigner(() => signer.getPublicKey())) !== pubkey) throw new SourceError('nostr.otherKey')
  const note = await fromSigner(() =>
    signer.signEvent({ kind: KIND.note, created_at: nowSeconds(env), tags: [], content }),
  )
  // The answer comes from outside, so key, kind, text and tags must match the request.
  // `created_at` is not compared, so a signer may change the time.
  const isAsAsked =
    isValidNostrEvent(note) &&
    note.pubkey === pubkey &&
    note.kind === KIND.note &&
    note.content === content &&
    note.tags.length === 0
  if (!isAsAsked) throw new SourceError('nostr.denied')
  return note
}

/** An extension whose window was closed may never answer, and the other networks wait for this one. */
async function fromSigner(ask: () => Promise<unknown>): Promise<unknown> {
  // The async wrapper turns an error thrown straight away by the extension into a rejection.
  const answer = await withTimeout((async () => ask())(), SIGNER_MS)
  if (answer === undefined) throw new SourceError('nostr.denied')
  return answer
}

const notePage = (id: string) => `https://${NOSTR.viewer}/${noteId(id) ?? ''}`

/**
 * Gives undefined for other kinds and for notes with an `e` tag, which point to another event.
 * Without a profile handle, the key stands in as its first 8 and last 4 digits.
 */
function rawPost(note: NostrEvent, profile: NostrProfile | undefined): RawSourcePost | undefined {
  const { id, pubkey, content } = note
  if (note.kind !== KIND.note || note.tags.some(([type]) => type === 'e')) return undefined
  const links: readonly string[] = content.match(LINK) ?? []
  return {
    id,
    at: note.created_at,
    author: {
      id: pubkey,
      handle: profile?.handle || `${pubkey.slice(0, 8)}…${pubkey.slice(-4)}`,
      name: profile?.name,
    },
    text: content.replace(LINK, (link) => link.replace(IMAGE, '')),
    images: links.flatMap((link) => IMAGE.exec(link)?.[0] ?? []),
    video: links.some((link) => VIDEO.test(link)),
    link: notePage(id),
  }
}
