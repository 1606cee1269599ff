/**
 * Maps data to positions on a plot of fixed width: bounds come from the points, open y bounds are
 * widened, and ticks and mapping functions follow from the result.
 */
export interface Point {
  readonly x: number
  readonly y: number
}

export const PLOT = { width: 640, left: 46, right: 628, top: 10, bottom: 24 }

export function niceTicks(low: number, high: number, count = 4): number[] {
  // Also catches NaN and equal bounds, for which no step can be worked out.
  if (!(high > low)) return [low]
  const raw = (high - low) / count
  const power = 10 ** Math.floor(Math.log10(raw))
  const ratio = raw / power
  // From 0 to 1, raw is 0.25, power 0.1 and ratio 2.5, so the step is 0.2.
  const step = power * (ratio < 1.5 ? 1 : ratio < 3 ? 2 : ratio < 7 ? 5 : 10)
  const first = Math.ceil(low / step)
  // The small addend keeps a last tick that rounding put just under a whole step.
  const length = Math.floor(high / step + 1e-9) - first + 1
  // Strips floating-point noise: 3 * 0.2 becomes 0.6.
  return Array.from({ length }, (_, at) => Number(((first + at) * step).toPrecision(12)))
}

/** A bound that isn't fixed gets some air. */
export function plotScales(
  points: readonly Point[],
  {
    height,
    includeY,
    yMin,
    yMax,
  }: { height: number; includeY: readonly number[]; yMin?: number | undefined; yMax?: number | undefined },
) {
  const xs = points.map(({ x }) => x)
  const ys = [...points.map(({ y }) => y), ...includeY]
  const [x0, x1] = [Math.min(...xs), Math.max(...xs)]
  const [low, high] = [yMin ?? Math.min(...ys), yMax ?? Math.max(...ys)]
  // A flat curve gets air even at fixed bounds, or `yOf` would divide by zero.
  const air = (bound: number, fixed: number | undefined) =>
    high - low < 1e-9 ? Math.abs(bound) * 0.1 + 1e-6 : fixed === undefined ? (high - low) * 0.08 : 0
  const [y0, y1] = [low - air(low, yMin), high + air(high, yMax)]
  const floor = height - PLOT.bottom
  return {
    floor,
    xTicks: niceTicks(x0, x1, 5),
    yTicks: niceTicks(y0, y1),
    // With a single x the span counts as 1, and the point lands on the left edge.
    xOf: (x: number) => PLOT.left + ((x - x0) / (x1 - x0 || 1)) * (PLOT.right - PLOT.left),
    yOf: (y: number) => floor - Math.min(1, Math.max(0, (y - y0) / (y1 - y0))) * (floor - PLOT.top),
  }
}
