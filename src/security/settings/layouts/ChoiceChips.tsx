/** A few values of which one holds. What doesn't fit the rest of the choice stays in sight, but can't be picked. */
export function ChoiceChips<Value extends string | number>({
  name,
  value,
  options,
  label,
  onPick,
  disabled,
}: {
  name: string
  value: Value
  options: readonly Value[]
  label: (value: Value) => string
  onPick: (value: Value) => void
  disabled?: ((value: Value) => boolean) | undefined
}) {
  return (
    <div className="z-chips" role="group" aria-label={name}>
      {options.map((option) => (
        <button
          key={option}
          className="z-chip"
          type="button"
          aria-pressed={option === value}
          disabled={disabled?.(option)}
          onClick={() => onPick(option)}
        >
          {label(option)}
        </button>
      ))}
    </div>
  )
}
