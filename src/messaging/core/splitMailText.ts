import { mailChunkBytes, mailEnvelopeBytes } from '#core/mail/envelopeSizes.ts'
import { MAIL_PART_BYTES, markPart, parsePartMarker } from '#core/mail/partMarkers.ts'
import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import { SIG_MLDSA87_ED25519 } from '#core/mail/suites/signatureSuites.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** With its marker, this much still fits a hello. */
const HELLO_TEXT_BYTES = 3000
const MARKER_BYTES = 8

export interface SplitText {
  /** The bodies of the envelopes, in sending order, with their markers. */
  readonly chunks: readonly string[]
  /** An estimate, for generation-1 keys and without ratchet steps. */
  readonly onChainBytes: number
}

/** `first`: the text opens a session, so its first part travels in the hello. */
export function splitMailText(text: string, first: boolean): SplitText {
  const cut = (rest: string) => splitUtf8(rest, MAIL_PART_BYTES - MARKER_BYTES)
  const [head = '', ...more] = first ? splitUtf8(text, HELLO_TEXT_BYTES) : cut(text)
  const tail = first && more.length > 0 ? cut(more.join('')) : more
  const chunks = [head, ...tail].map((piece, at) => marked(piece, at + 1, tail.length + 1))
  const onChainBytes = first
    ? mailEnvelopeBytes(KEM_MLKEM1024, SIG_MLDSA87_ED25519, sizeOf(chunks[0] ?? '')) + sessionBytes(tail)
    : sessionBytes(chunks)
  return { chunks, onChainBytes }
}

/** Cuts between whole characters, after white space where that is in the last quarter of a piece. */
export function splitUtf8(text: string, maxBytes = MAIL_PART_BYTES): string[] {
  if (maxBytes < 4) throw new Error('chunk size too small')
  const pieces: string[] = []
  const room = new Uint8Array(maxBytes)
  const encoder = new TextEncoder()
  for (let rest = text; ;) {
    const { read } = encoder.encodeInto(rest.slice(0, maxBytes + 1), room)
    if (read === rest.length) return [...pieces, rest]
    const space = rest.slice(0, read).search(/\s\S*$/)
    const end = space > 0.75 * read ? space + 1 : read
    pieces.push(rest.slice(0, end))
    rest = rest.slice(end)
  }
}

/** A short text that itself begins like a marker gets a real one, or its reader would wait for more parts. */
function marked(piece: string, seq: number, total: number): string {
  if (total === 1 && parsePartMarker(piece).text !== piece) return `\u00011/1\u0002${piece}`
  return markPart(piece, seq, total)
}

const sizeOf = (text: string) => utf8ToBytes(text).length

const sessionBytes = (parts: readonly string[]) =>
  parts.reduce((sum, part) => sum + mailChunkBytes(sizeOf(part)), 0)
