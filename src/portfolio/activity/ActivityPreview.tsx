import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { pickPreviewRows } from './activityList.ts'
import { type ActivityListProps, ActivityPanel } from './ActivityPanel.tsx'
import { useActivityT } from './texts.ts'

interface Preview {
  count: number
  /** Leads to `ActivityScreen`. */
  onSeeAll: () => void
}

/** The newest rows on a home screen. */
export function ActivityPreview({ account, ...preview }: Preview & { account: WalletAccount }) {
  return <ActivityPanel account={account}>{(list) => <Newest {...list} {...preview} />}</ActivityPanel>
}

function Newest({ rows, draw, count, onSeeAll }: ActivityListProps & Preview) {
  const t = useActivityT()
  const picked = rows && pickPreviewRows(rows, count)
  return (
    <Section
      title={t('activity.recentHeading')}
      aside={rows && rows.length > 0 && <LinkButton onClick={onSeeAll}>{t('activity.seeAll')}</LinkButton>}
    >
      {!picked ? (
        <GhostRows />
      ) : picked.length === 0 ? (
        // Explorers tell little of some networks: what they leave out is no sign that nothing happened.
        <p className="z-note">
          {rows.length > 0
            ? t('activity.empty.lately', { all: t('activity.seeAll') })
            : t('activity.empty.none')}
        </p>
      ) : (
        draw(picked)
      )}
    </Section>
  )
}
