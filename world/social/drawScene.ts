/*
 * Paints a landscape pixel by pixel and packs it as a PNG with nothing but zlib. The picture
 * depends on the arguments alone.
 */
import { crc32, deflateSync } from 'node:zlib'

type Colour = readonly [red: number, green: number, blue: number]

/** A picture for a post: hills under an evening sky, as PNG. */
export function drawScene(sky: Colour, hills: Colour, seed: number, width = 640, height = 400): Buffer {
  // Each row starts with a filter byte, left at 0 for "no filter", and then has three bytes a
  // pixel: 1921 bytes for a width of 640.
  const rows = Buffer.alloc(height * (1 + 3 * width))
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      // The heights of two ridges in this column, counted from the top. With a height of 400 the
      // back one stays between 176 and 264, the front one between 256 and 344.
      const [back, front] = [0.55, 0.75].map(
        (level, at) =>
          height * (level + 0.08 * Math.sin(x / (60 + 40 * at) + seed * (at + 1)) + 0.03 * Math.sin(x / 23)),
      ) as [number, number]
      // The sky brightens from 0.55 at the top to nearly 1 at the ridge. The front hills are
      // darker than the back ones.
      const [colour, light] =
        y < back ? ([sky, 0.55 + (0.45 * y) / back] as const) : ([hills, y < front ? 1 : 0.6] as const)
      colour.forEach((part, at) => (rows[y * (1 + 3 * width) + 1 + 3 * x + at] = part * light))
    }
  const size = Buffer.alloc(13)
  size.writeUInt32BE(width, 0)
  size.writeUInt32BE(height, 4)
  size.set([8, 2], 8) // eight bits of each colour
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([
    signature,
    chunk('IHDR', size),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/**
 * A PNG chunk's length counts the data alone, while its checksum covers the type as well.
 */
function chunk(type: string, data: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(type), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(named))
  return Buffer.concat([length, named, check])
}
