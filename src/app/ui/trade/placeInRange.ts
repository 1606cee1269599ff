/** The range fills the bar from 20 to 80 %. */
const MARGIN = 20
const BAND = 100 - 2 * MARGIN
/** A price just outside must not look as if it stood on the edge. */
const GAP = 3

/** Where on a range bar the price stands, in percent. Outside the range it nears the bar's end and never leaves it. */
export function placeInRange(lower: number, upper: number, now: number): number {
  const width = upper - lower
  const beyond = (distance: number) => GAP + ((MARGIN - GAP) * distance) / (distance + width)
  if (now < lower) return MARGIN - beyond(lower - now)
  if (now > upper) return MARGIN + BAND + beyond(now - upper)
  return width > 0 ? MARGIN + (BAND * (now - lower)) / width : 50
}
