import { useMemo } from 'react'

import { chartPaths } from './chartPaths.ts'

/** A price in a row of a table: its shape only, the change beside it says the rest. */
export function Spark({ values }: { values: readonly number[] }) {
  const drawing = useMemo(() => chartPaths(values, 62, 30), [values])
  const rising = (values.at(-1) ?? 0) >= (values[0] ?? 0)
  return (
    <svg className={`z-spark ${rising ? 'z-good' : 'z-bad'}`} viewBox="0 0 62 30" aria-hidden="true">
      {drawing && <path d={drawing.line} />}
    </svg>
  )
}
