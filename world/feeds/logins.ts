import { createHash } from 'node:crypto'

import { npubEncode } from 'nostr-tools/nip19'
import { getPublicKey } from 'nostr-tools/pure'

import { ME, type Person } from './timeline.ts'

export const nostrKey = (person: Person) =>
  new Uint8Array(createHash('sha256').update(`nostr ${person}`).digest())

/** What the visitor types into each network's form. None of it means anything outside this world. */
export const LOGINS = {
  bluesky: { handle: `${ME}.bsky.social`, appPassword: 'test-only-pass-word' },
  mastodon: { instance: 'mastodon.example', token: 'local-world-mastodon-token' },
  farcaster: { username: ME },
  nostr: { npub: npubEncode(getPublicKey(nostrKey(ME))) },
  x: {
    apiKey: 'local-world-api-key',
    apiSecret: 'local-world-api-secret',
    accessToken: 'local-world-access-token',
    accessSecret: 'local-world-access-secret',
  },
}
