import type { ReactNode } from 'react'

import { Notice } from './Notice.tsx'
import { usePartsT } from './partTexts.ts'
import { Segments } from './Segments.tsx'

const USUAL_BPS = [50, 100, 300]
const HIGH_BPS = 300

export function SlippageChoice({
  label,
  bps,
  onChange,
  choicesBps = USUAL_BPS,
  warning,
  disabled,
}: {
  label?: string
  bps: number
  onChange: (bps: number) => void
  choicesBps?: readonly number[]
  /** What a high value can cost. */
  warning?: (percent: number) => ReactNode
  disabled?: boolean
}) {
  const t = usePartsT()
  const name = label ?? t('slippage')
  // A value from a link or a proposal that isn't among the usual ones must still be in sight.
  const shown = [...new Set([...choicesBps, bps])].toSorted((a, b) => a - b)
  return (
    <div className="z-field">
      <p className="z-label" aria-hidden="true">
        {name}
      </p>
      <Segments
        label={name}
        choices={shown.map((id) => ({ id, text: `${id / 100}%` }))}
        chosen={bps}
        onChoose={onChange}
        disabled={disabled}
      />
      {warning && bps >= HIGH_BPS && (
        <Notice tone="wait" icon="warn">
          {warning(bps / 100)}
        </Notice>
      )}
    </div>
  )
}
