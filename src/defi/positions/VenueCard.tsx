import type { ReactNode } from 'react'

import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'

import { usePositionsT } from './texts.ts'
import type { Venue } from './useVenue.ts'

interface VenueCardProps {
  title: string
  venues: readonly Venue<unknown>[]
  manage: PlainPanelId
  /** Said only once every venue has answered in full, in one quiet line: it weighs less than what is there. */
  nothing: string | false
  children: ReactNode
}

export function VenueCard({ title, venues, manage, nothing, children }: VenueCardProps) {
  const t = usePositionsT()
  const { open } = usePanels()
  const name = [title, ...venues.map((venue) => venue.name)].join(' · ')
  const manageIt = () => open(manage)
  if (nothing && venues.every(({ state }) => state === 'read'))
    return (
      <Rows quiet>
        <Row name={name} note={nothing} go={t('positions.manage')} onClick={manageIt} />
      </Rows>
    )
  return (
    <Section
      title={name}
      aside={
        <Button intent="plain" onClick={manageIt}>
          {t('positions.manage')}
        </Button>
      }
    >
      <div className="z-group">
        {children}
        <VenueNews venues={venues} />
      </div>
    </Section>
  )
}

/** Which venues haven't answered yet, and which couldn't: one line for each of the two, however many they are. */
export function VenueNews({ venues }: { venues: readonly Venue<unknown>[] }) {
  const t = usePositionsT()
  const unreadable = venues.filter(({ state }) => state === 'unreadable')
  const reading = venues.filter(({ state }) => state === 'reading')
  const names = (some: typeof venues) => some.map(({ name }) => name).join(', ')
  return (
    <>
      {unreadable.length > 0 && (
        <Notice
          tone="bad"
          again={() => {
            for (const { readAgain } of unreadable) readAgain()
          }}
        >
          {t('positions.unreadable', { venue: names(unreadable) })}
        </Notice>
      )}
      {reading.length > 0 && (
        <Notice icon="clock">{t('positions.reading', { venue: names(reading) })}</Notice>
      )}
    </>
  )
}
