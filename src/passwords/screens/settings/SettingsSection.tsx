/*
 * The common frame of a settings section: a titled pane with its content first and the optional
 * explanation below it.
 */
import type { ReactNode } from 'react'

import { Pane } from '#app/ui/Pane.tsx'
import { Section } from '#app/ui/Section.tsx'

export function SettingsSection({
  title,
  note,
  children,
}: {
  title: string
  note?: string
  children: ReactNode
}) {
  return (
    <Section title={title}>
      <Pane>
        {children}
        {note && <p className="z-note">{note}</p>}
      </Pane>
    </Section>
  )
}
