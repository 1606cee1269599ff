import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { ActivityHistory } from './ActivityHistory.tsx'
import { ActivityPanel } from './ActivityPanel.tsx'
import { useActivityT } from './texts.ts'
import { useSilentExplorers } from './useActivity.ts'

export function ActivityScreen({ account, onClose }: { account: WalletAccount; onClose: () => void }) {
  const t = useActivityT()
  const silent = useSilentExplorers(account)
  return (
    <Panel label={t('activity.title')} onClose={onClose}>
      <PanelBar title={t('activity.title')} onClose={onClose} />
      <ActivityPanel account={account}>
        {(list, again) => <ActivityHistory {...list} silent={silent} again={again} />}
      </ActivityPanel>
    </Panel>
  )
}
