import { useId, type ReactNode } from 'react'

import { FieldNote } from './FieldNote.tsx'

export interface FieldProps {
  label: string
  /** The placeholder already says it to the eye; screen readers still get the label. */
  hideLabel?: boolean
  /** What is wrong, and the way out as a link. It stands under the field. */
  error?: ReactNode
  /** What is true about the value: who has this name, what is available. */
  note?: ReactNode
}

/** What an input inside a `Field` must carry. */
export interface FieldLink {
  id: string
  'aria-label': string | undefined
  'aria-invalid': true | undefined
  'aria-describedby': string | undefined
}

/** A label, an input and what is to be said about it. `TextField` and its kin are made of it. */
export function Field({
  label,
  hideLabel = false,
  error,
  note,
  children,
}: FieldProps & { children: (link: FieldLink) => ReactNode }) {
  const id = useId()
  const said = error || note ? `${id}-say` : undefined
  return (
    <div className="z-field">
      {!hideLabel && <label htmlFor={id}>{label}</label>}
      {children({
        id,
        'aria-label': hideLabel ? label : undefined,
        'aria-invalid': error ? true : undefined,
        'aria-describedby': said,
      })}
      <FieldNote id={said} error={error} note={note} />
    </div>
  )
}
