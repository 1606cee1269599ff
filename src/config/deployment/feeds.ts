import { appOrigin, profile, service } from './profile.ts'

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

export const SOCIAL_SITE = appOrigin

/** In the order in which they are offered. The hosts are the outlets' widely known ones, and unconfirmed. */
export const NEWS_OUTLETS = [
  { id: 'coindesk', name: 'CoinDesk', host: 'coindesk.com' },
  { id: 'cointelegraph', name: 'Cointelegraph', host: 'cointelegraph.com' },
  { id: 'theblock', name: 'The Block', host: 'theblock.co' },
  { id: 'decrypt', name: 'Decrypt', host: 'decrypt.co' },
  { id: 'defiant', name: 'The Defiant', host: 'thedefiant.io' },
  { id: 'bitcoinmagazine', name: 'Bitcoin Magazine', host: 'bitcoinmagazine.com' },
  { id: 'cryptoslate', name: 'CryptoSlate', host: 'cryptoslate.com' },
  { id: 'protos', name: 'Protos', host: 'protos.com' },
  { id: 'cryptopotato', name: 'CryptoPotato', host: 'cryptopotato.com' },
] as const
