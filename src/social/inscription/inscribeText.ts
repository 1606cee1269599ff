import { encodePost } from '#core/social/post/postBlob.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import type { Persona } from '#social/personas/Persona.ts'

import { type InscribeOptions, type InscribeOutcome, inscribePost } from './inscribePost.ts'
import { postById } from './readPosts.ts'

let lastCreatedAt = 0

/** Records that may still land, by author and contents. A sheet that was closed meanwhile knows nothing of them. */
const unsettled = new Map<string, Extract<InscribeOutcome, { is: 'unsure' }>>()

/** A record: a post that is only a text. Never throws. */
export async function inscribeText(
  persona: Persona,
  kind: number,
  ref: Hex,
  text: string,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  const name = JSON.stringify([persona.accountId, persona.persona, kind, ref, text])
  const earlier = await endOfEarlier(name)
  if (earlier) return earlier
  // A post is named by its bytes alone: two joins or invites of the same second would be one.
  lastCreatedAt = Math.max(lastCreatedAt + 1, Math.floor(Date.now() / 1000))
  let blob: Uint8Array
  try {
    blob = encodePost({ text, createdAt: lastCreatedAt })
  } catch (error) {
    return unsent(error)
  }
  const outcome = await inscribePost(persona, blob, { ...options, kind, ref })
  if (outcome.is === 'unsure') unsettled.set(name, outcome)
  return outcome
}

/** How an equal record ended whose end nobody has seen. While it may land, nothing new is signed. */
async function endOfEarlier(name: string): Promise<InscribeOutcome | undefined> {
  const earlier = unsettled.get(name)
  if (!earlier) return undefined
  const later = await earlier.checkStatus()
  if (!later) return earlier
  unsettled.delete(name)
  if (later.is !== 'done') return undefined
  const post = await postById(later.id).catch(() => undefined)
  return post?.retracted ? undefined : later
}
