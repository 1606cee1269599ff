/*
 * Frames the content of one or more venues and tells how their reading stands. It has two shapes:
 * a quiet row when nothing was found and no venue failed, otherwise a full section with the
 * children and news of the venues. The caller decides through `nothing` whether there is something
 * to show, while the states of the venues decide the rest.
 */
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
  /**
   * Of each venue the card uses the name, the state and `readAgain`, so it needn't know what was
   * read.
   */
  venues: readonly Venue<unknown>[]
  /** Left out where each row leads to a screen of its own. */
  manage?: PlainPanelId
  /** Unless something was found. It weighs less than what is there: one quiet line, where the reading was. */
  nothing: string | false
  children: ReactNode
}

export function VenueCard({ title, venues, manage, nothing, children }: VenueCardProps) {
  const t = usePositionsT()
  const { open } = usePanels()
  // Stays undefined without `manage`, and then neither shape offers the link.
  const manageIt = manage && (() => open(manage))
  // Of several venues still being read, the first in the list is named; the next one takes its
  // place once that has answered.
  const awaited = venues.find(({ state }) => state === 'reading')
  // A failed venue forces the full section even when the others found nothing, because the quiet
  // row has no place for the notice that offers another try.
  if (nothing && !venues.some(({ state }) => state === 'unreadable'))
    return (
      <Rows quiet>
        <Row
          name={title}
          note={awaited ? t('positions.reading', { venue: awaited.name }) : nothing}
          {...(manageIt && { go: t('positions.manage'), onClick: manageIt })}
        />
      </Rows>
    )
  return (
    <Section
      title={title}
      aside={
        manageIt && (
          <Button intent="plain" onClick={manageIt}>
            {t('positions.manage')}
          </Button>
        )
      }
    >
      <div className="z-group">
        {children}
        <VenueNews venues={venues} />
      </div>
    </Section>
  )
}

/**
 * Failures are told together in one notice, and one awaited venue in another; both can stand at
 * once.
 */
function VenueNews({ venues }: { venues: readonly Venue<unknown>[] }) {
  const t = usePositionsT()
  const unreadable = venues.filter(({ state }) => state === 'unreadable')
  const awaited = venues.find(({ state }) => state === 'reading')
  return (
    <>
      {unreadable.length > 0 && (
        <Notice
          tone="bad"
          again={() => {
            // Asks again only those that failed, so venues that have answered aren't read a second
            // time.
            for (const { readAgain } of unreadable) readAgain()
          }}
        >
          {t('positions.unreadable', { venue: unreadable.map(({ name }) => name).join(', ') })}
        </Notice>
      )}
      {awaited && <Notice icon="clock">{t('positions.reading', { venue: awaited.name })}</Notice>}
    </>
  )
}
