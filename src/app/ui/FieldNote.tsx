import type { ReactNode } from 'react'

import { Notice } from './Notice.tsx'

/** What stands under an input, which names it by `id`: what is wrong, or else what is true. */
export function FieldNote({
  id,
  error,
  note,
}: {
  id?: string | undefined
  error: ReactNode
  note?: ReactNode
}) {
  if (error) {
    return (
      <Notice tone="bad" id={id}>
        {error}
      </Notice>
    )
  }
  return (
    note && (
      <p className="z-note" id={id}>
        {note}
      </p>
    )
  )
}
