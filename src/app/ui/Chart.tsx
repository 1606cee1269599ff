import { useMemo } from 'react'

import { chartPaths } from './chartPaths.ts'

const WIDTH = 350

/** The past of a price or a sum, a line over dots. `label` says in words what it shows: "24 hours, rising". */
export function Chart({
  values,
  label,
  height = 172,
}: {
  values: readonly number[]
  label: string
  height?: number
}) {
  const drawing = useMemo(() => chartPaths(values, WIDTH, height), [values, height])
  return (
    <svg className="z-chart" viewBox={`0 0 ${WIDTH} ${height}`} role="img" aria-label={label}>
      {drawing && (
        <>
          <g opacity=".7">
            {drawing.dots.map(({ width, path }) => (
              <path key={width} strokeWidth={width} d={path} />
            ))}
          </g>
          <path strokeWidth="2.2" d={drawing.line} />
          <circle className="z-chart__end" cx={drawing.end[0]} cy={drawing.end[1]} r="4" />
        </>
      )}
    </svg>
  )
}
