import type { Ground } from '#world/ground.ts'

import { bluesky } from './bluesky.ts'
import { farcaster } from './farcaster.ts'
import { LOGINS } from './logins.ts'
import { mastodon } from './mastodon.ts'
import { nostr } from './nostr.ts'
import { createTimeline } from './timeline.ts'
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

  ground.service('bluesky', sky.service)
  ground.service('mastodon', mastodon(timelines.mastodon))
  ground.backend('social-fc', farcaster(timelines.farcaster))
  ground.backend('social-x', proxy.service)
  for (const at of [1, 2, 3]) ground.socket(`/x/nostr-${at}`, relay)
  ground.service('feed-logins', () => new Response(JSON.stringify(LOGINS, null, 2)))

  return {
    logins: LOGINS,
    timelines,
    expireBlueskyTokens: sky.expireTokens,
    nostrRelay: relay,
    nostrSigner: signer,
    setXCredit: proxy.setCredit,
  }
}
