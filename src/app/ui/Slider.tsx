import type { CSSProperties } from 'react'

/** A whole number that is felt rather than known. `label` names it and says the present value. */
export function Slider({
  label,
  value,
  most,
  onChange,
}: {
  label: string
  value: number
  most: number
  onChange: (value: number) => void
}) {
  return (
    <label className="z-field z-slider">
      <span>{label}</span>
      <input
        type="range"
        min={0}
        max={most}
        value={value}
        style={{ '--at': `${(value / most) * 100}%` } as CSSProperties}
        aria-label={label}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
    </label>
  )
}
