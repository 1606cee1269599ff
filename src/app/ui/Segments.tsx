import type { Choice } from './Choices.tsx'

export interface Segment<Id extends string | number> extends Omit<Choice<Id>, 'mark'> {
  /** Buy and sell wear their colour when chosen. */
  tone?: 'good' | 'bad'
}

/** One value out of two to four, side by side. Another view is `Tabs`; more values are `Choices`. */
export function Segments<Id extends string | number>({
  label,
  choices,
  chosen,
  onChoose,
  disabled = false,
}: {
  label: string
  choices: readonly Segment<Id>[]
  chosen: Id | undefined
  onChoose: (id: Id) => void
  disabled?: boolean | undefined
}) {
  return (
    <div className="z-segments z-segments--words" role="group" aria-label={label}>
      {choices.map((choice) => (
        <button
          key={choice.id}
          type="button"
          data-tone={choice.tone}
          aria-pressed={choice.id === chosen}
          disabled={disabled || choice.disabled}
          onClick={() => onChoose(choice.id)}
        >
          {choice.text}
        </button>
      ))}
    </div>
  )
}
