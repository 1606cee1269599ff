import { type ReactNode, useState } from 'react'

import { useSettingsStore } from '#app/settings/settings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { ActivityDetailSheet } from './ActivityDetailSheet.tsx'
import type { ActivityRow } from './activityRow.ts'
import { useActivity } from './useActivity.ts'
import { type OtherSides, useOtherSides } from './useOtherSides.ts'

export interface ActivityListProps extends OtherSides {
  /** Absent while loading. */
  rows: readonly ActivityRow[] | undefined
  onOpen: (row: ActivityRow) => void
}

export interface ActivityPanelProps {
  account: WalletAccount
  /** Draws the rows. Home has no use for the filters and the file of the whole history. */
  children: (list: ActivityListProps, again: () => void) => ReactNode
}

/** In privacy mode there is nothing to see. */
export function ActivityPanel(props: ActivityPanelProps) {
  const privacyMode = useSettingsStore((settings) => settings.privacyMode)
  return privacyMode ? null : <Activity {...props} />
}

function Activity({ account, children }: ActivityPanelProps) {
  const { data: rows, refetch } = useActivity(account)
  const sides = useOtherSides(rows)
  const [opened, setOpened] = useState<ActivityRow>()
  // The sheet follows its transaction: one that was on its way may have arrived.
  const row = opened && (rows?.find(({ key }) => key === opened.key) ?? opened)
  return (
    <>
      {children({ rows, ...sides, onOpen: setOpened }, () => void refetch())}
      {row && (
        <ActivityDetailSheet
          row={row}
          name={sides.nameOf(row)}
          isLookalike={sides.isLookalike(row)}
          onClose={() => setOpened(undefined)}
        />
      )}
    </>
  )
}
