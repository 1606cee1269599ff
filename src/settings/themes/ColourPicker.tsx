import { type Colour, parseColour } from '#app/settings/core/colour.ts'
import { Icon } from '#app/ui/Icon.tsx'

export function ColourPicker({
  label,
  colour,
  onPick,
}: {
  label: string
  colour: Colour
  onPick: (colour: Colour) => void
}) {
  return (
    <label className="z-colour" style={{ background: colour }} title={label}>
      <Icon name="palette" small />
      <input
        type="color"
        aria-label={label}
        value={colour}
        onChange={(event) => {
          const picked = parseColour(event.target.value)
          if (picked) onPick(picked)
        }}
      />
    </label>
  )
}
