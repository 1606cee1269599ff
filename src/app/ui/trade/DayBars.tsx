/*
 * Draws one stacked bar for each day as SVG, all on the scale of the fullest day. Sizes are in
 * viewBox units, so the drawing scales with its container. The first and last days label the two
 * ends of the axis.
 */
import './curves.css'

export interface DayBar {
  /** Under the axis at both ends, and a key. */
  day: string
  /** Shown to a pointer that rests on it. */
  title: string
  /** Stacked from the bottom up. */
  good: number
  /**
   * The three counts must not be negative: they are summed for the scale and stacked as heights.
   */
  bad: number
  rest: number
}

const WIDTH = 600
const HEIGHT = 96
const LABELS = 18
const GAP = 4

export function DayBars({ label, bars }: { label: string; bars: readonly DayBar[] }) {
  // At least 1, so days that are all zero don't divide by zero.
  const most = Math.max(1, ...bars.map(({ good, bad, rest }) => good + bad + rest))
  const slot = WIDTH / bars.length
  // With 30 days a slot is 20 wide and its bar 16; with very many days the bar stops shrinking at
  // 1.
  const width = Math.max(1, slot - GAP)
  return (
    <figure className="z-plot">
      <svg viewBox={`0 0 ${WIDTH} ${HEIGHT + LABELS}`} role="img" aria-label={label}>
        {bars.map(({ day, title, good, bad, rest }, at) => {
          // Half the gap goes on each side of the bar.
          const x = at * slot + GAP / 2
          const parts = [
            ['good', good],
            ['bad', bad],
            ['dim', rest],
          ] as const
          // SVG's y grows downwards, so stacking starts at the bottom edge and subtracts.
          let top = HEIGHT
          return (
            <g key={day}>
              <title>{title}</title>
              {good + bad + rest === 0 && (
                <rect
                  className="z-plot__bar"
                  data-color="dim"
                  x={x}
                  y={HEIGHT - 1}
                  width={width}
                  height={1}
                />
              )}
              {parts.map(([color, count]) => {
                // If the fullest day has 8, a count of 2 is 24 of the 96 units high.
                const height = (count / most) * HEIGHT
                top -= height
                return (
                  count > 0 && (
                    <rect
                      key={color}
                      className="z-plot__bar"
                      data-color={color}
                      x={x}
                      y={top}
                      width={width}
                      height={height}
                    />
                  )
                )
              })}
            </g>
          )
        })}
        <text x={0} y={HEIGHT + LABELS}>
          {bars[0]?.day}
        </text>
        <text x={WIDTH} y={HEIGHT + LABELS} textAnchor="end">
          {bars.at(-1)?.day}
        </text>
      </svg>
    </figure>
  )
}
