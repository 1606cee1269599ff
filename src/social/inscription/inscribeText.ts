import { encodePost } from '#core/social/post/postBlob.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { unsent } from '#lib/outcome.ts'
import type { Persona } from '#social/personas/Persona.ts'

import { type InscribeOptions, type InscribeOutcome, inscribePost } from './inscribePost.ts'

/** A record: a post that is only a text. Never throws; a `text` that is a function may. */
export async function inscribeText(
  persona: Persona,
  kind: number,
  ref: Hex,
  text: string | (() => string),
  options: InscribeOptions = {},
): Promise<InscribeOutcome> {
  let blob: Uint8Array
  try {
    const written = typeof text === 'function' ? text() : text
    blob = encodePost({ text: written, createdAt: Math.floor(Date.now() / 1000) })
  } catch (error) {
    return unsent(error)
  }
  return inscribePost(persona, blob, { ...options, kind, ref })
}
