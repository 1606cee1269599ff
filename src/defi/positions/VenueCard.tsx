import type { ReactNode } from 'react'

import type { PlainPanelId } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { Button } from '#app/ui/Button.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Row } from '#app/ui/Row.tsx'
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
      <div className="z-rows">
        <Row name={name} note={nothing} go={t('positions.manage')} onClick={manageIt} />
      </div>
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

/** A line for each venue that hasn't answered yet, or couldn't. */
export function VenueNews({ venues }: { venues: readonly Venue<unknown>[] }) {
  const t = usePositionsT()
  return venues.map(({ name: venue, state, readAgain }) =>
    state === 'unreadable' ? (
      <Notice key={venue} tone="bad">
        {t('positions.unreadable', { venue })}{' '}
        <LinkButton onClick={readAgain}>{t('positions.again')}</LinkButton>
      </Notice>
    ) : (
      state === 'reading' && (
        <Notice key={venue} icon="clock">
          {t('positions.reading', { venue })}
        </Notice>
      )
    ),
  )
}
