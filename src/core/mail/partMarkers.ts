// A long text travels as several messages, each marked with its place: U+0001, "2/3", U+0002, then its part.

/** The text that fills the smallest size class of a session message. */
export const MAIL_PART_BYTES = 240

export interface MarkedPart {
  readonly seq: number
  readonly total: number
  readonly text: string
}

// oxlint-disable-next-line no-control-regex
const MARK = /^\u0001(\d+)\/(\d+)\u0002/

export function markPart(text: string, seq: number, total: number): string {
  return total > 1 ? `\u0001${seq}/${total}\u0002${text}` : text
}

/** The numbers are the sender's: whoever collects the parts bounds them. */
export function parsePartMarker(text: string): MarkedPart {
  const mark = MARK.exec(text)
  return mark
    ? { seq: Number(mark[1]), total: Number(mark[2]), text: text.slice(mark[0].length) }
    : { seq: 0, total: 1, text }
}
