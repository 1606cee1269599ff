import { type Choice, Choices } from '#app/ui/Choices.tsx'

export function Chips<Id extends string | number>({
  note,
  ...choices
}: {
  label: string
  choices: readonly Choice<Id>[]
  chosen: Id
  onChoose: (id: Id) => void
  note?: string | undefined
}) {
  return (
    <div className="z-field">
      <p className="z-label" aria-hidden="true">
        {choices.label}
      </p>
      <Choices {...choices} />
      {note && <p className="z-note">{note}</p>}
    </div>
  )
}
