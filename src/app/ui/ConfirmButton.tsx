import { useEffect, useState } from 'react'

import { type ButtonLook, PressButton, type PressProps } from './PressButton.tsx'

/** Longer than a double tap, shorter than reading one line. */
export const CONFIRM_DELAY_MS = 600

/**
 * The button that signs. It ignores presses for a moment after it appears and after anything in `about` changes
 * (compared by identity): the second half of a double tap must not confirm what nobody has read.
 */
export function ConfirmButton({
  about,
  variant = 'primary',
  ...press
}: PressProps & { about: readonly unknown[]; variant?: ButtonLook }) {
  const [shown, setShown] = useState({ about, armed: false })
  const same =
    about.length === shown.about.length && about.every((one, at) => Object.is(one, shown.about[at]))
  if (!same) setShown({ about, armed: false })
  useEffect(() => {
    if (shown.armed) return undefined
    const timer = setTimeout(
      () => setShown((now) => (now === shown ? { ...now, armed: true } : now)),
      CONFIRM_DELAY_MS,
    )
    return () => clearTimeout(timer)
  }, [shown])
  return <PressButton {...press} look={variant} paused={!shown.armed} />
}
