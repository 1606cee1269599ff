/*
 * Puts the outside networks and a news file into the world. Each network gets a timeline of its
 * own, and its handler works on that same object. Bluesky and Mastodon are registered as services,
 * Farcaster, X and the news as backend paths, and Nostr as sockets. The returned handle gives
 * access to the timelines and to switches such as expiring tokens.
 */
import type { Ground } from '#world/ground.ts'
import { drawScene } from '#world/social/drawScene.ts'

import { bluesky } from './bluesky.ts'
import { farcaster } from './farcaster.ts'
import { LOGINS } from './logins.ts'
import { mastodon } from './mastodon.ts'
import { news } from './news.ts'
import { nostr } from './nostr.ts'
import { createTimeline, sayMore } from './timeline.ts'
import { x } from './x.ts'

/** Five outside networks, each in its own format, on which the visitor has an account and follows two people. */
export function setUp(ground: Ground) {
  const { clock } = ground
  const timelines = {
    bluesky: createTimeline(clock, 'Bluesky', 0),
    mastodon: createTimeline(clock, 'Mastodon', 1),
    farcaster: createTimeline(clock, 'Farcaster', 2),
    nostr: createTimeline(clock, 'Nostr', 3),
    x: createTimeline(clock, 'X', 4),
  }
  const sky = bluesky(timelines.bluesky)
  const { relay, signer } = nostr(timelines.nostr, clock.now())
  const proxy = x(timelines.x)
  const { service: newsFile, headlines } = news(clock)

  ground.service('bluesky', sky.service)
  ground.service('mastodon', mastodon(timelines.mastodon))
  ground.backend('social-fc', farcaster(timelines.farcaster))
  ground.backend('social-x', proxy.service)
  // Three addresses share one relay, so an event published at one can be read at the others.
  for (const at of [1, 2, 3]) ground.socket(`/x/nostr-${at}`, relay)
  ground.service('media', ({ path }) => (path.endsWith('/boats.png') ? pictureOfBoats() : undefined))
  ground.backend('social-news.json', newsFile)
  // One repeating job serves all five timelines, so no network needs its own.
  ground.every(180_000, sayMore(Object.values(timelines)))
  ground.service('feed-logins', () => new Response(JSON.stringify(LOGINS, null, 2)))
  ground.link({
    title: 'Accounts on outside networks, to link in the social section',
    path: '/x/feed-logins',
  })

  // These are the live objects and not copies: a post that a test adds to a timeline is there for
  // the next request.
  return {
    logins: LOGINS,
    timelines,
    headlines,
    expireBlueskyTokens: sky.expireTokens,
    nostrRelay: relay,
    nostrSigner: signer,
    setXCredit: proxy.setCredit,
  }
}

/**
 * Drawn anew for each request; setUp can refer to it above its definition, because it is called
 * only when a request comes.
 */
const pictureOfBoats = () =>
  new Response(new Uint8Array(drawScene([250, 190, 150], [60, 80, 130], 5)), {
    headers: { 'content-type': 'image/png' },
  })
