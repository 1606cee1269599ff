/*
 * Adds up the pixels in one pass: those at least half opaque go into a total, and the strongly
 * coloured ones also into a bucket of similar colours. The darkened mean of the total becomes the
 * background, and the mean of the bucket with the most colour becomes the accent. A picture
 * without such a bucket gets its lightened mean as accent.
 */
import { BLACK, colourOf, mix, type Rgb, WHITE } from './colour.ts'
import { DEFAULT_COLOURS, type ThemeColours } from './paletteFromColours.ts'

interface Sum {
  count: number
  red: number
  green: number
  blue: number
  saturation: number
}

/** An accent and a background that suit a picture, from its pixels in RGBA order. */
export function dominantColours(pixels: ArrayLike<number>): ThemeColours {
  const all = emptySum()
  // Similar colours share a bucket: the top four bits of each channel.
  const buckets = new Map<number, Sum>()
  for (let at = 0; at + 3 < pixels.length; at += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = [
      pixels[at],
      pixels[at + 1],
      pixels[at + 2],
      pixels[at + 3],
    ]
    if (alpha < 128) continue
    const strongest = Math.max(red, green, blue)
    const saturation = strongest === 0 ? 0 : (strongest - Math.min(red, green, blue)) / strongest
    add(all, red, green, blue, saturation)
    if (saturation < 0.3 || strongest < 60) continue
    // For 220, 40, 40 the parts are 13, 2 and 2, which make 3362; 223, 47, 47 lands in the same
    // bucket.
    const key = ((red >> 4) << 8) | ((green >> 4) << 4) | (blue >> 4)
    const bucket = buckets.get(key) ?? emptySum()
    add(bucket, red, green, blue, saturation)
    buckets.set(key, bucket)
  }
  // Without this the means below would divide by zero.
  if (all.count === 0) return DEFAULT_COLOURS
  let vivid: Sum | undefined
  // The saturation is a sum over pixels, so size counts too: three pixels at 0.8 beat two at 1.
  for (const bucket of buckets.values()) if (!vivid || bucket.saturation > vivid.saturation) vivid = bucket
  const mean = colourOf(meanOf(all))
  return { accent: vivid ? colourOf(meanOf(vivid)) : mix(mean, WHITE, 0.3), bg: mix(mean, BLACK, 0.82) }
}

const emptySum = (): Sum => ({ count: 0, red: 0, green: 0, blue: 0, saturation: 0 })

function add(sum: Sum, red: number, green: number, blue: number, saturation: number) {
  sum.count += 1
  sum.red += red
  sum.green += green
  sum.blue += blue
  sum.saturation += saturation
}

const meanOf = ({ count, red, green, blue }: Sum): Rgb => [red / count, green / count, blue / count]
