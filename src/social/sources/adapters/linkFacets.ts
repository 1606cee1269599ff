import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** Bluesky makes a link only of what a facet marks, and counts its place in bytes of UTF-8. */
export function linkFacets(text: string) {
  return [...text.matchAll(/https:\/\/[^\s<>"')\]]+/g)].map(({ 0: run, index }) => {
    const uri = run.replace(/[.,;:!?]+$/, '')
    const byteStart = utf8ToBytes(text.slice(0, index)).length
    return {
      index: { byteStart, byteEnd: byteStart + utf8ToBytes(uri).length },
      features: [{ $type: 'app.bsky.richtext.facet#link', uri }],
    }
  })
}
