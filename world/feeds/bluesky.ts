/*
 * Imitates a Bluesky server on top of one timeline. A login or refresh hands out a numbered pair
 * of tokens; the access token then opens the timeline and the creation of posts. Both read and
 * write the shared timeline, so a new post can show up in the next feed. The token sets live as
 * long as the service does.
 */
import type { Service } from '#world/service.ts'

import { LOGINS } from './logins.ts'
import { dateOf, displayName, ME, type Person, type Said, type Timeline } from './timeline.ts'

interface NewRecord {
  repo: string
  record: {
    text: string
    facets?: { index: { byteStart: number; byteEnd: number }; features: { uri: string }[] }[]
  }
}

/**
 * Fills the name up to the 24 characters that such an identifier has: "abc" would be followed by
 * 21 twos. The digit 2 belongs to the base32 alphabet used there.
 */
const did = (person: Person) => `did:plc:${person.padEnd(24, '2')}`
const uri = ({ by, id }: Said) => `at://${did(by)}/app.bsky.feed.post/3k${id}`
const refuse = (status: number, error: string) => Response.json({ error }, { status })

const entry = (said: Said) => ({
  post: {
    uri: uri(said),
    author: { did: did(said.by), handle: `${said.by}.bsky.social`, displayName: displayName(said.by) },
    record: { $type: 'app.bsky.feed.post', text: said.text, createdAt: dateOf(said) },
    indexedAt: dateOf(said),
    ...(said.picture && {
      embed: {
        $type: 'app.bsky.embed.images#view',
        images: [{ fullsize: `https://cdn.bsky.app/${said.picture}` }],
      },
    }),
    likeCount: 3,
    replyCount: 1,
    repostCount: 2,
  },
  ...(said.isReply && { reply: { root: {}, parent: {} } }),
})

/** Any server, at `/<host>/xrpc`. A refresh token works once, and a facet has to lie on its link. */
export function bluesky(timeline: Timeline) {
  // Tokens count as valid while they are in these sets. A refresh adds a new access token and
  // leaves earlier ones valid.
  const [access, refresh] = [new Set<string>(), new Set<string>()]
  let sessions = 0
  const session = () => {
    sessions += 1
    const [accessJwt, refreshJwt] = [`access.${sessions}`, `refresh.${sessions}`]
    access.add(accessJwt)
    refresh.add(refreshJwt)
    return Response.json({ did: did(ME), handle: LOGINS.bluesky.handle, accessJwt, refreshJwt })
  }
  const create = ({ repo, record: { text, facets = [] } }: NewRecord) => {
    const areOnLinks = facets.every(
      ({ index, features }) =>
        Buffer.from(text).toString('utf8', index.byteStart, index.byteEnd) === features[0]?.uri,
    )
    // Spreading the text counts code points, so an emoji that takes two UTF-16 units counts once
    // towards the 300.
    if (repo !== did(ME) || !areOnLinks || [...text].length > 300) return refuse(400, 'InvalidRequest')
    return Response.json({ uri: uri(timeline.say(ME, text)) })
  }

  const service: Service = ({ method, path, query, headers, body }) => {
    const token = headers.get('authorization')?.replace('Bearer ', '') ?? ''
    // Worked out for every request but used only by the timeline and by createRecord, since a
    // client that logs in or refreshes may have no valid access token.
    const expired = access.has(token) ? undefined : refuse(400, 'ExpiredToken')
    switch (`${method} ${path.split('/xrpc/')[1]}`) {
      case 'POST com.atproto.server.createSession': {
        const { identifier, password } = JSON.parse(body) as Record<string, string>
        const isKnown = identifier === LOGINS.bluesky.handle && password === LOGINS.bluesky.appPassword
        return isKnown ? session() : refuse(401, 'AuthenticationRequired')
      }
      case 'POST com.atproto.server.refreshSession':
        // delete tells whether the token was there, so one step both checks it and uses it up.
        return refresh.delete(token) ? session() : refuse(400, 'ExpiredToken')
      case 'GET app.bsky.feed.getTimeline':
        return (
          expired ?? Response.json({ feed: timeline.all.slice(0, Number(query.get('limit'))).map(entry) })
        )
      case 'POST com.atproto.repo.createRecord':
        return expired ?? create(JSON.parse(body) as NewRecord)
      default:
        return undefined
    }
  }
  // Refresh tokens survive this, so a client that is told ExpiredToken can still get a new
  // session.
  return { service, expireTokens: () => access.clear() }
}
