/*
 * Plots one or more curves on shared axes, with optional level lines, markers and a readout that
 * follows the pointer. Points that can't be drawn are dropped first, then `plotScales` turns the
 * rest into scales, ticks and a floor, and everything is placed through `xOf` and `yOf`. The only
 * state is where the pointer is, kept in viewBox units; the nearest points are worked out again
 * from it on each render.
 */
import './curves.css'

import { type PointerEvent, useId, useState } from 'react'

import { PLOT, plotScales, type Point } from './plotScales.ts'

export type CurveColor = 'good' | 'bad' | 'wait' | 'accent' | 'dim' | 'gold'

export interface LoopChartProps {
  label: string
  series: readonly {
    /**
     * Must be unique within the chart: it is the React key and part of the gradient's id.
     */
    key: string
    label: string
    color: CurveColor
    points: readonly Point[]
    fill?: boolean
    dashed?: boolean
  }[]
  /**
   * Markers and level lines are keyed by their label, so labels within one list must differ.
   */
  markers?: readonly { x: number; label: string; color?: CurveColor }[]
  hlines?: readonly { y: number; label: string; color?: CurveColor }[]
  height?: number
  fmtX: (x: number) => string
  fmtY: (y: number) => string
  includeY?: readonly number[]
  yMin?: number
  yMax?: number
}

const { width, left, right, top } = PLOT

export function LoopChart({
  label,
  series,
  markers = [],
  hlines = [],
  height = 180,
  fmtX,
  fmtY,
  includeY = [],
  yMin,
  yMax,
}: LoopChartProps) {
  // Gradient ids are global to the page; this prefix keeps two charts with equal series keys from
  // sharing a fill.
  const id = useId()
  // A horizontal position in the drawing, neither screen pixels nor a data value. Undefined hides
  // the readout, the rule and the circles.
  const [pointer, setPointer] = useState<number>()
  // One NaN or infinite coordinate would spoil the scales and the path text. The line then joins
  // the neighbours across the gap.
  const curves = series.map((one) => ({
    ...one,
    points: one.points.filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y)),
  }))
  const points = curves.flatMap((curve) => curve.points)
  // Counts the points of all curves together, so two curves of one point each still get a chart.
  // The hooks stand above this return because they must run on every render.
  if (points.length < 2) return <p className="z-note z-center">—</p>

  // The heights of the level lines are passed along with `includeY`, so the scale takes them into
  // account as well as the curves.
  const bounds = { height, includeY: [...includeY, ...hlines.map(({ y }) => y)], yMin, yMax }
  const { xOf, yOf, xTicks, yTicks, floor } = plotScales(points, bounds)
  // Compares distances as drawn, not in data units. `toSorted` leaves the caller's order alone,
  // which the line path depends on; on a tie the earlier point wins, and an empty list gives
  // undefined.
  const nearestOf = (all: readonly Point[]) =>
    pointer === undefined
      ? undefined
      : all.toSorted((a, b) => Math.abs(xOf(a.x) - pointer) - Math.abs(xOf(b.x) - pointer))[0]
  // The first curve sets the heading and side of the readout. Other curves show their own nearest
  // point, which can lie at another x if they are sampled differently.
  const pointed = nearestOf(curves[0]?.points ?? [])
  const follow = ({ currentTarget, clientX }: PointerEvent) => {
    const box = currentTarget.getBoundingClientRect()
    // Converts screen pixels to viewBox units, since the SVG is scaled to its box: 75 px into a
    // box 300 px wide is a quarter of `width`.
    const at = ((clientX - box.left) / box.width) * width
    // Over the axis labels, outside the plot area, the readout goes away as if the pointer had
    // left.
    setPointer(at >= left && at <= right ? at : undefined)
  }
  const clear = () => setPointer(undefined)

  return (
    <figure className="z-plot">
      <svg
        viewBox={`0 0 ${width} ${height}`}
        role="img"
        aria-label={label}
        onPointerDown={follow}
        onPointerMove={follow}
        onPointerLeave={clear}
        onPointerCancel={clear}
      >
        {yTicks.map((y) => (
          <g key={y}>
            <path className="z-plot__grid" d={`M${left} ${yOf(y)}H${right}`} />
            <text x={left - 6} y={Math.min(yOf(y) + 6, floor - 1)} textAnchor="end">
              {fmtY(y)}
            </text>
          </g>
        ))}
        {xTicks.map((x) => (
          // In the corner each axis keeps to its own side.
          <text key={x} x={xOf(x)} y={height - 2} textAnchor={xOf(x) < left + 12 ? 'start' : 'middle'}>
            {fmtX(x)}
          </text>
        ))}
        {curves.map(({ key, color, fill, dashed, points: own }) => {
          // Has no leading command, so it serves twice: after `M` as the line, and between two
          // points on the floor as the filled area. Points at 1 2 and 3 4 give '1 2L3 4'.
          const line = own.map(({ x, y }) => `${xOf(x)} ${yOf(y)}`).join('L')
          const [first, last, near] = [own[0], own.at(-1), nearestOf(own)]
          // A curve that lost all its points draws nothing but keeps its entry in the legend.
          if (!first || !last) return null
          return (
            <g key={key} data-color={color}>
              {fill && (
                <>
                  <linearGradient id={id + key} x2="0" y2="1">
                    <stop stopOpacity="0.28" />
                    <stop offset="1" stopOpacity="0" />
                  </linearGradient>
                  <path
                    fill={`url(#${id}${key})`}
                    d={`M${xOf(first.x)} ${floor}L${line}L${xOf(last.x)} ${floor}Z`}
                  />
                </>
              )}
              <path className="z-plot__line" data-dashed={dashed} d={`M${line}`} />
              {near && <circle className="z-plot__line" cx={xOf(near.x)} cy={yOf(near.y)} r="7" />}
            </g>
          )
        })}
        {hlines.map(({ y, label: name, color = 'bad' }) => (
          <g key={name} data-color={color}>
            <path className="z-plot__rule" data-dashed d={`M${left} ${yOf(y)}H${right}`} />
            <text x={right} y={yOf(y) - 7} textAnchor="end">
              {name}
            </text>
          </g>
        ))}
        {markers.map(({ x, label: name, color = 'accent' }) => (
          <g key={name} data-color={color}>
            <path className="z-plot__rule" d={`M${xOf(x)} ${top}V${floor}`} />
            <text x={Math.min(xOf(x) + 6, width - 72)} y={top + 14}>
              {name}
            </text>
          </g>
        ))}
        {pointer !== undefined && <path className="z-plot__rule" d={`M${pointer} ${top}V${floor}`} />}
      </svg>
      {pointed && (
        <div className="z-plot__tip" data-side={xOf(pointed.x) > width / 2 ? 'left' : 'right'}>
          <b>{fmtX(pointed.x)}</b>
          {curves.map(({ key, color, label: name, points: own }) => {
            // Undefined for a curve without points, which is then left out of the readout.
            const near = nearestOf(own)
            return (
              near && (
                <span key={key} className="z-plot__key" data-color={color}>{`${name} ${fmtY(near.y)}`}</span>
              )
            )
          })}
        </div>
      )}
      {curves.length > 1 && (
        <figcaption>
          {curves.map(({ key, color, label: name }) => (
            <span key={key} className="z-plot__key" data-color={color}>
              {name}
            </span>
          ))}
        </figcaption>
      )}
    </figure>
  )
}
