import { useState } from 'react'
import { createPortal } from 'react-dom'

import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'

import { ActivityHistory, type ActivityListProps } from './ActivityHistory.tsx'
import { pickPreviewRows } from './activityList.ts'
import { ActivityListRow } from './ActivityListRow.tsx'
import { useActivityT } from './texts.ts'

/** The newest rows on a home screen. */
export function ActivityPreview({ rows, nameOf, onOpen, count }: ActivityListProps & { count: number }) {
  const t = useActivityT()
  const [all, setAll] = useState(false)
  const picked = rows && pickPreviewRows(rows, count)
  const close = () => setAll(false)
  return (
    <Section
      title={t('activity.recentHeading')}
      aside={
        rows &&
        rows.length > 0 && <LinkButton onClick={() => setAll(true)}>{t('activity.seeAll')}</LinkButton>
      }
    >
      {!picked ? (
        <GhostRows />
      ) : picked.length === 0 ? (
        <p className="z-note">{t(rows.length > 0 ? 'activity.empty.lately' : 'activity.empty.none')}</p>
      ) : (
        <Rows>
          {picked.map((row) => (
            <ActivityListRow key={row.key} row={row} name={nameOf(row)} onOpen={() => onOpen(row)} />
          ))}
        </Rows>
      )}
      {all &&
        createPortal(
          <Panel label={t('activity.title')} onClose={close}>
            <PanelBar title={t('activity.title')} onClose={close} />
            <ActivityHistory rows={rows} nameOf={nameOf} onOpen={onOpen} />
          </Panel>,
          // Over the bars of the home screen, which stand outside of it.
          document.body,
        )}
    </Section>
  )
}
