/*
 * Wraps the browser's colour input so that its plain string reaches the caller only as a parsed
 * Colour.
 */
import { type Colour, parseColour } from '#app/settings/core/colour.ts'

/** Any colour, from the device's own picker. */
export function ColourPicker({
  label,
  colour,
  onPick,
}: {
  /**
   * Serves as the accessible name and the tooltip, since the input has no visible text.
   */
  label: string
  colour: Colour
  /**
   * React fires `onChange` on each input event, so this can be called many times while the user
   * drags through the picker.
   */
  onPick: (colour: Colour) => void
}) {
  // The input is controlled: it shows the new colour only once the caller passes it back as
  // `colour`.
  return (
    <input
      type="color"
      aria-label={label}
      title={label}
      value={colour}
      onChange={(event) => {
        const picked = parseColour(event.target.value)
        // A value that doesn't parse is dropped without a message, and the previous colour stands.
        if (picked) onPick(picked)
      }}
    />
  )
}
