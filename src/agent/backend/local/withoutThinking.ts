const OPEN = '<think>'
const CLOSE = '</think>'

/** The stream without its thinking sections. A tag may be split across pieces, so a tag's length is held back. */
export async function* withoutThinking(pieces: AsyncIterable<string>): AsyncGenerator<string> {
  let buffer = ''
  let isThinking = false
  for await (const piece of pieces) {
    buffer += piece
    for (;;) {
      const tag: string = isThinking ? CLOSE : OPEN
      const at = buffer.indexOf(tag)
      const settled = at >= 0 ? at : Math.max(0, buffer.length - tag.length)
      if (!isThinking && settled > 0) yield buffer.slice(0, settled)
      buffer = buffer.slice(at >= 0 ? at + tag.length : settled)
      if (at < 0) break
      isThinking = !isThinking
    }
  }
  if (!isThinking && buffer) yield buffer
}
