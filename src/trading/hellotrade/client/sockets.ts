import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

export type OpenSocket = (url: string) => WebSocket

export const openSocket: OpenSocket = (url) => new WebSocket(url)

export type Frame = Readonly<Record<string, unknown>>

/** A frame that doesn't parse is an empty one. */
export const frameOf = ({ data }: MessageEvent): Frame =>
  asRecord(attempt(() => JSON.parse(asText(data)) as unknown))

/** Whether the socket was open and took the frame. */
export function sendFrame(socket: WebSocket | undefined, frame: Frame): boolean {
  if (!socket || socket.readyState !== socket.OPEN) return false
  socket.send(JSON.stringify(frame))
  return true
}

/** The wait before the next attempt: 1, 2, 4, 8, 15, 15 … seconds. */
export const backoffMs = (failures: number): number => Math.min(1000 * 2 ** failures, 15_000)
