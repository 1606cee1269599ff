import './kit/slider.css'

import type { CSSProperties } from 'react'

export function Slider({
  label,
  value,
  least = 0,
  most,
  step = 1,
  marks,
  onChange,
}: {
  label: string
  value: number
  least?: number
  most: number
  step?: number
  /** Values worth knowing, in rising order: a tick on the track, and under it a button that goes there. */
  marks?: readonly { value: number; text: string }[]
  onChange: (value: number) => void
}) {
  const within = (number: number) => Math.min(most, Math.max(least, number))
  const placeOf = (number: number) =>
    ({ '--share': most > least ? (within(number) - least) / (most - least) : 0 }) as CSSProperties
  return (
    <div className="z-slider">
      <label>
        <span>{label}</span>
        {marks?.map((mark) => (
          <i key={mark.text} style={placeOf(mark.value)} />
        ))}
        <input
          type="range"
          min={least}
          max={most}
          step={step}
          value={value}
          style={placeOf(value)}
          aria-label={label}
          onChange={(event) => onChange(event.target.valueAsNumber)}
        />
      </label>
      {marks && (
        <div className="z-slider__marks">
          {marks.map((mark) => (
            <button key={mark.text} type="button" onClick={() => onChange(within(mark.value))}>
              {mark.text}
            </button>
          ))}
        </div>
      )}
    </div>
  )
}
