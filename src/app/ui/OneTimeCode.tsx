/*
 * Shows a code that `CopyRow` can copy, beside a countdown ring. It runs no timer: text and ring
 * change only when the caller passes new props.
 */
import './kit/secretRows.css'

import type { CSSProperties } from 'react'

import { CopyRow } from './CopyRow.tsx'
import { copySecretText } from './copySecretText.ts'
import { usePartsT } from './partTexts.ts'

/** A time-based code in `Rows`, in two halves, with a ring for what is left of its period. The caller keeps the time. */
export function OneTimeCode({
  code,
  secondsLeft,
  periodSeconds,
  copy = copySecretText,
}: {
  code: string
  secondsLeft: number
  /**
   * Divides `secondsLeft` to set the ring, so it must not be zero: 15 of 30 gives 0.5.
   */
  periodSeconds: number
  copy?: (value: string) => Promise<boolean>
}) {
  const t = usePartsT()
  // An odd length puts the extra character first: 6 splits into 3 and 3, 7 into 4 and 3.
  const half = Math.ceil(code.length / 2)
  const ring = (
    <span
      className="z-ring"
      role="timer"
      aria-label={t('code.left', { seconds: secondsLeft })}
      style={{ '--left': secondsLeft / periodSeconds } as CSSProperties}
    >
      <svg viewBox="0 0 44 44" aria-hidden="true">
        <circle cx="22" cy="22" r="18" pathLength="1" />
        <circle cx="22" cy="22" r="18" pathLength="1" />
      </svg>
      {secondsLeft}
    </span>
  )
  // The gap is for the eye only: copying takes the unbroken `code`, and the label spaces out each
  // character so that it isn't read as one number.
  return (
    <CopyRow label={t('code')} copyLabel={t('code.copy')} value={code} copy={copy} beside={ring}>
      <span className="z-code" role="img" aria-label={`${t('code')} ${code.split('').join(' ')}`}>
        {code.slice(0, half)} {code.slice(half)}
      </span>
    </CopyRow>
  )
}
