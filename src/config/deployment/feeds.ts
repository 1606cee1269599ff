import { profile, service } from './profile.ts'

// The outside networks whose timelines join the feed. A media host also covers its subdomains.

/** Where a server that the person named is reached. The local world plays all of a network's servers. */
export const feedServer = (network: 'bluesky' | 'mastodon', host: string): string =>
  profile === 'local' ? `${service(network, '')}/${host}` : `https://${host}`

export const BLUESKY = {
  server: 'bsky.social',
  app: 'bsky.app',
  media: ['cdn.bsky.app', 'video.bsky.app'],
} as const

export const MASTODON_EXAMPLE = 'mastodon.social'

/** The app and the last two media hosts are the widely known names, and unconfirmed. */
export const FARCASTER = {
  app: 'farcaster.xyz',
  media: ['imagedelivery.net', 'i.imgur.com', 'wrpcd.net', 'i.seadn.io'],
} as const

export const NOSTR = {
  relays: ['wss://relay.damus.io', 'wss://nos.lol', 'wss://relay.primal.net'].map((relay, at) =>
    service(`nostr-${at + 1}`, relay).replace(/^http/, 'ws'),
  ),
  /** Widely known, and unconfirmed. */
  viewer: 'njump.me',
} as const

export const X = {
  /** What signatures cover. Requests themselves go through the backend. */
  api: 'https://api.x.com',
  web: 'x.com',
  media: 'pbs.twimg.com',
  shortener: 't.co',
  portal: 'console.x.com',
} as const
