export const VIDEO_MAX_SIDE = 640
export const VIDEO_MAX_FPS = 24

const BITS_PER_PIXEL = 0.07
const LEAST_BITRATE = 120_000
const MOST_BITRATE = 500_000

export interface VideoPlan {
  readonly width: number
  readonly height: number
  readonly frameRate: number
  /** Bits per second. */
  readonly bitrate: number
}

/** Small enough to pay for by the byte. Never larger than the source. */
export function planVideo(width: number, height: number, measuredRate?: number): VideoPlan {
  const scale = Math.min(1, VIDEO_MAX_SIDE / Math.max(width, height))
  // Encoders want even sides.
  const even = (side: number) => Math.max(2, 2 * Math.floor(Math.round(side * scale) / 2))
  const plan = { width: even(width), height: even(height) }
  const isKnown = measuredRate !== undefined && measuredRate > 0
  const frameRate = isKnown ? Math.min(VIDEO_MAX_FPS, measuredRate) : VIDEO_MAX_FPS
  const wanted = Math.round(plan.width * plan.height * frameRate * BITS_PER_PIXEL)
  return { ...plan, frameRate, bitrate: Math.min(MOST_BITRATE, Math.max(LEAST_BITRATE, wanted)) }
}
