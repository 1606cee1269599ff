/** "#" and six lower-case hex digits. */
export type Colour = `#${string}`
export type Rgb = readonly [red: number, green: number, blue: number]

export const BLACK: Colour = '#000000'
export const WHITE: Colour = '#ffffff'

/** The colour in lower case, or nothing when the value is none. */
export function parseColour(value: unknown): Colour | undefined {
  const text = typeof value === 'string' ? value.toLowerCase() : ''
  return /^#[0-9a-f]{6}$/.test(text) ? (text as Colour) : undefined
}

export function channelsOf(colour: Colour): Rgb {
  const value = Number.parseInt(colour.slice(1), 16)
  return [value >> 16, (value >> 8) & 255, value & 255]
}

export function colourOf(channels: Rgb): Colour {
  const hex = (channel: number) =>
    Math.min(255, Math.max(0, Math.round(channel)))
      .toString(16)
      .padStart(2, '0')
  return `#${channels.map(hex).join('')}`
}

/** `share` 0 gives `from`, 1 gives `to`. */
export function mix(from: Colour, to: Colour, share: number): Colour {
  const [r, g, b] = channelsOf(from)
  const [r2, g2, b2] = channelsOf(to)
  return colourOf([r + (r2 - r) * share, g + (g2 - g) * share, b + (b2 - b) * share])
}

/** Relative luminance as the accessibility guidelines define it: 0 is black, 1 is white. */
export function luminance(colour: Colour): number {
  const linear = (channel: number) => {
    const part = channel / 255
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  }
  const [r, g, b] = channelsOf(colour)
  return 0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b)
}

/** From 1 (the same) to 21 (black on white). */
export function contrast(a: Colour, b: Colour): number {
  const [darker, lighter] = [luminance(a), luminance(b)].sort((x, y) => x - y) as [number, number]
  return (lighter + 0.05) / (darker + 0.05)
}

/** The colour itself when it stands out enough from its background, else moved as little as needed towards another. */
export function withContrast(colour: Colour, towards: Colour, background: Colour, ratio: number): Colour {
  for (let step = 0; step <= 12; step += 1) {
    const tried = mix(colour, towards, step * 0.08)
    if (contrast(tried, background) >= ratio) return tried
  }
  return towards
}

/** Near white and without a hue: controls in such an accent turn white. */
export function isWhiteishColour(value: string): boolean {
  const colour = parseColour(value)
  if (!colour) return false
  const channels = channelsOf(colour)
  return luminance(colour) > 0.75 && Math.max(...channels) - Math.min(...channels) < 30
}
