/*
 * Cuts a packet into pieces small enough for one link write and puts such pieces together again on
 * the other side. Each chunk starts with three bytes: message id, index and count. The reassembler
 * files pieces under peer and id until the count is reached, or until age or size makes it drop
 * them. Time comes in from the caller, so nothing expires unless push() or sweep() runs.
 */
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { MeshError } from './MeshError.ts'
import { MAX_PACKET_BYTES } from './meshPacket.ts'

const HEADER_BYTES = 3
const LEAST_WRITE = 20

export function splitForLink(packet: Uint8Array, messageId: number, maxWrite: number): Uint8Array[] {
  // A maxWrite that is NaN or below 20 counts as 20, which leaves 17 bytes per chunk. With
  // maxWrite 100 a piece has 97 bytes, so a packet of 200 makes three chunks.
  const size = Math.max(LEAST_WRITE, Math.floor(maxWrite) || 0) - HEADER_BYTES
  const count = Math.ceil(packet.length / size)
  // Index and count travel as one byte each.
  if (count > 255) throw new MeshError('size', 'packet does not fit this link')
  return Array.from({ length: count }, (_, index) =>
    Uint8Array.of(messageId % 256, index, count, ...packet.subarray(index * size, (index + 1) * size)),
  )
}

interface OpenMessage {
  readonly peer: string
  readonly count: number
  readonly pieces: Map<number, Uint8Array>
  bytes: number
  lastAtMs: number
}

/** Gathers chunks into packets within fixed limits. Never throws: what doesn't fit is dropped. */
export class LinkReassembler {
  private readonly limits = { perPeer: 4, total: 32, staleMs: 30_000, maxBytes: MAX_PACKET_BYTES }
  private readonly open = new Map<string, OpenMessage>()

  /** The packet, once this chunk completes it. */
  push(peer: string, chunk: Uint8Array, nowMs: number): Uint8Array | undefined {
    this.sweep(nowMs)
    const [id, index = 0, count = 0] = chunk
    const piece = chunk.slice(HEADER_BYTES)
    // Also drops a count of 0, as no index is below it.
    if (piece.length === 0 || index >= count) return undefined
    if (count === 1) return piece.length <= this.limits.maxBytes ? piece : undefined
    const key = `${peer}|${id}`
    const message = this.messageAt(key, peer, count)
    if (!message || message.pieces.has(index)) return undefined
    message.pieces.set(index, piece)
    message.bytes += piece.length
    message.lastAtMs = nowMs
    // Checked on each piece, so an oversized message goes before its last chunk arrives.
    const isTooLong = message.bytes > this.limits.maxBytes
    if (!isTooLong && message.pieces.size < count) return undefined
    this.open.delete(key)
    if (isTooLong) return undefined
    // Pieces may arrive in any order, while the map keeps order of arrival.
    return concatBytes(...[...message.pieces].toSorted(([a], [b]) => a - b).map(([, bytes]) => bytes))
  }

  forget(peer: string): void {
    for (const [key, message] of this.open) if (message.peer === peer) this.open.delete(key)
  }

  sweep(nowMs: number): void {
    for (const [key, { lastAtMs }] of this.open)
      if (nowMs - lastAtMs > this.limits.staleMs) this.open.delete(key)
  }

  private messageAt(key: string, peer: string, count: number): OpenMessage | undefined {
    const known = this.open.get(key)
    if (known?.count === count) return known
    // Ids repeat after 256 messages, so another count means a new message. The old one goes first
    // and frees its place under the limits.
    this.open.delete(key)
    const ofPeer = [...this.open.values()].filter((one) => one.peer === peer)
    if (ofPeer.length >= this.limits.perPeer || this.open.size >= this.limits.total) return undefined
    const message: OpenMessage = { peer, count, pieces: new Map(), bytes: 0, lastAtMs: 0 }
    this.open.set(key, message)
    return message
  }
}
