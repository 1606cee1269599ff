const CENTRE = 20
const WIDTHS = [1.2, 2.8, 5.2]

/** The right half of a six-sided grid in a box of 40: each row's height, and its dots' distances from the middle. */
const ROWS = [
  { y: 8.9, offsets: [0, 6.4] },
  { y: 14.4, offsets: [3.2, 9.6] },
  { y: 20, offsets: [0, 6.4, 12.8] },
  { y: 25.6, offsets: [3.2, 9.6] },
  { y: 31.1, offsets: [0, 6.4] },
]
const MIRRORED_PAIRS = ROWS.flatMap(({ y, offsets }) =>
  offsets.map((offset) => `M${CENTRE - offset} ${y}h0M${CENTRE + offset} ${y}h0`),
)

/** The dots of an address, as one path for each size. Every pair takes its size from one base-3 digit of a hash. */
export function avatarDots(address: string): { width: number; path: string }[] {
  let hash = 0
  for (const letter of address.toLowerCase()) hash = (hash * 31 + letter.charCodeAt(0)) >>> 0
  const sizeAt = (place: number) => Math.floor(hash / WIDTHS.length ** place) % WIDTHS.length
  return WIDTHS.map((width, size) => ({
    width,
    path: MIRRORED_PAIRS.filter((_, place) => sizeAt(place) === size).join(''),
  }))
}
