/**
 * Turns a row of numbers into SVG path data for a small chart: the line, the dots that fade out
 * below it, and the point where it ends. `chartPaths` drops what isn't finite and scales the rest,
 * then `dotsUnder` asks `heightAt` for the line's height at each column of dots.
 */
export interface ChartPaths {
  line: string
  dots: readonly { width: number; path: string }[]
  end: readonly [x: number, y: number]
}

const STEP = 6

/** Draws values into a box of `width` by `height` units; the line keeps clear of its edges. */
export function chartPaths(values: readonly number[], width: number, height: number): ChartPaths | undefined {
  const known = values.filter(Number.isFinite)
  if (known.length < 2) return undefined
  const low = Math.min(...known)
  const span = Math.max(...known) - low
  const top = 12
  // At a height of 100 this is 64: the highest value lies at 12, the lowest at 76.
  const room = height * 0.76 - top
  // Nothing moved: a level line in the middle, not one on the floor.
  const y = (value: number) => top + (span ? (1 - (value - low) / span) * room : room / 2)
  const points = known.map((value, at) => [(at / (known.length - 1)) * (width - 6), y(value)] as const)
  return {
    line: `M${points.map(([px, py]) => `${round(px)} ${round(py)}`).join('L')}`,
    dots: dotsUnder(points, width, height),
    end: points.at(-1) ?? [0, 0],
  }
}

function dotsUnder(points: readonly (readonly [number, number])[], width: number, height: number) {
  const rows = new Map<number, string>()
  for (let x = STEP / 2; x < width - 6; x += STEP) {
    const line = heightAt(points, x)
    for (let y = height - STEP / 2; y > line + 5; y -= STEP) {
      // At a height of 100, a dot 50 below the line is 1.1 wide. Dots of equal width share one
      // path.
      const dotWidth = round(Math.max(0.6, 2.4 - ((y - line) / height) * 2.6))
      rows.set(dotWidth, `${rows.get(dotWidth) ?? ''}M${x} ${y}h0`)
    }
  }
  return [...rows].map(([dotWidth, path]) => ({ width: dotWidth, path }))
}

function heightAt(points: readonly (readonly [number, number])[], x: number): number {
  // At least 1, so that there is a point before it to interpolate from.
  const after = Math.max(
    1,
    points.findIndex(([px]) => px >= x),
  )
  const [x1, y1] = points[after - 1] ?? [0, 0]
  const [x2, y2] = points[after] ?? [x1, y1]
  return x2 === x1 ? y2 : y1 + ((y2 - y1) * (x - x1)) / (x2 - x1)
}

const round = (value: number) => Math.round(value * 10) / 10
