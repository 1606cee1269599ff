import { usePanelName } from '#app/guide/features/panelNames.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { ActivityHistory } from './ActivityHistory.tsx'
import { ActivityPanel } from './ActivityPanel.tsx'
import { useSilentExplorers } from './useActivity.ts'

export function ActivityScreen({ account, onClose }: { account: WalletAccount; onClose: () => void }) {
  const title = usePanelName()('activity')
  const silent = useSilentExplorers(account)
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <ActivityPanel account={account}>
        {(list, again) => <ActivityHistory {...list} silent={silent} again={again} />}
      </ActivityPanel>
    </Panel>
  )
}
