import type { Hex } from '#lib/encoding/hex.ts'
import { pollUntil } from '#lib/poll.ts'

import type { InscribedPost } from './InscribedPost.ts'
import { postById } from './readPosts.ts'

/** The receipt came from one node. Lists are read anew right after it, maybe from one that is behind. Never throws. */
export function untilSeen(id: Hex, isNew: (post: InscribedPost) => boolean = () => true): Promise<unknown> {
  const check = async () => {
    const post = await postById(id)
    return post && isNew(post) ? post : undefined
  }
  return pollUntil(check, { everyMs: 400, timeoutMs: 8000 })
}
