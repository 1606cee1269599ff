/*
 * Shows a number between two buttons that ask for one less or one more. It keeps no number itself:
 * a press hands the next value to `onChange`, and the display follows once the owner passes that
 * back as `value`. At 1 with `most` 5, only the plus button works, and it hands on 2.
 */
import './kit/stepper.css'

import { IconButton } from './IconButton.tsx'

/** A small whole number that two buttons change: how many copies. */
export function CountStepper({
  label,
  fewer,
  more,
  value,
  most,
  onChange,
  disabled = false,
}: {
  /** What is counted. */
  label: string
  fewer: string
  more: string
  /** From 1 up. */
  value: number
  most: number
  /**
   * Gets the new value itself, not the step.
   */
  onChange: (value: number) => void
  disabled?: boolean
}) {
  return (
    <div className="z-stepper" role="group" aria-label={label}>
      <IconButton
        raised
        icon="minus"
        label={fewer}
        disabled={disabled || value <= 1}
        onClick={() => onChange(value - 1)}
      />
      <output aria-live="polite">{value.toLocaleString('en-US')}</output>
      <IconButton
        raised
        icon="plus"
        label={more}
        disabled={disabled || value >= most}
        onClick={() => onChange(value + 1)}
      />
    </div>
  )
}
