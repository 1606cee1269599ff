/*
 * Shows a secret while a button is held down, by pointer or by Space or Enter, and bullets the
 * rest of the time. One flag, `held`, decides which of the two is drawn; a press sets it, and
 * letting go, leaving the button or losing the focus clears it.
 */
import './kit/secretRows.css'

import { useEffect, useState, type KeyboardEvent } from 'react'

import { CopyRow } from './CopyRow.tsx'
import { copySecretText } from './copySecretText.ts'
import { Icon } from './Icon.tsx'
import { usePartsT } from './partTexts.ts'

const isPress = ({ key }: KeyboardEvent) => key === ' ' || key === 'Enter'

/** A secret in `Rows` that is in the page only while its button is held. The bullets don't give its length away. */
export function HoldToShow({
  label,
  value,
  code = true,
  copy = copySecretText,
  copyLabel,
}: {
  label: string
  value: string
  code?: boolean
  copy?: (value: string) => Promise<boolean>
  copyLabel?: string
}) {
  const t = usePartsT()
  const [held, setHeld] = useState(false)
  // Listens on the window only during a hold. The press doesn't move the focus to the button, so
  // its own `onBlur` may never come; the window's `blur` ends the hold when the person switches
  // away. One `abort` removes both listeners.
  useEffect(() => {
    if (!held) return undefined
    const end = new AbortController()
    for (const type of ['pointerup', 'blur'])
      window.addEventListener(type, () => setHeld(false), { signal: end.signal })
    return () => end.abort()
  }, [held])
  const release = () => setHeld(false)
  const button = (
    <button
      className="z-hold"
      type="button"
      aria-label={t('hold.label', { label })}
      aria-pressed={held}
      onPointerDown={(event) => {
        event.preventDefault() // the focus stays where it is
        // A finger is captured by what it first touched, and would never leave.
        if (event.target instanceof Element && event.target.hasPointerCapture?.(event.pointerId))
          event.target.releasePointerCapture(event.pointerId)
        setHeld(true)
      }}
      onPointerLeave={release}
      onPointerCancel={release}
      onBlur={release}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={(event) => {
        // A key kept down fires again and again. Skipping the repeats keeps a hold that ended some
        // other way from starting again without a new press.
        if (isPress(event) && !event.repeat) setHeld(true)
      }}
      onKeyUp={(event) => {
        if (isPress(event)) release()
      }}
    >
      <Icon name="eye" small />
      {t('hold')}
    </button>
  )
  // The child replaces the value only on screen. The copy key still works with `value`, so a
  // secret can be copied without being shown.
  return (
    <CopyRow label={label} value={value} code={code} copy={copy} copyLabel={copyLabel} beside={button}>
      <span aria-live="off" translate="no" className={held ? undefined : 'z-bullets'} aria-hidden={!held}>
        {held ? value : '•'.repeat(Math.min(12, Math.max(8, value.length)))}
      </span>
    </CopyRow>
  )
}
