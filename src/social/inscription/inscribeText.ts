import { encodePost } from '#core/social/post/postBlob.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import type { Persona } from '#social/personas/Persona.ts'

import { type InscribeOptions, type InscribeOutcome, inscribePost } from './inscribePost.ts'

let lastCreatedAt = 0

/** A record: a post that is only a text. Never throws. */
export async function inscribeText(
  persona: Persona,
  kind: number,
  ref: Hex,
  text: string,
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  // A post is named by its bytes alone: two joins or invites of the same second would be one.
  lastCreatedAt = Math.max(lastCreatedAt + 1, Math.floor(Date.now() / 1000))
  let blob: Uint8Array
  try {
    blob = encodePost({ text, createdAt: lastCreatedAt })
  } catch (error) {
    return unsent(error)
  }
  return inscribePost(persona, blob, { ...options, kind, ref })
}
