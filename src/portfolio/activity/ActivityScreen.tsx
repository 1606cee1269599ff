import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { ActivityPanel } from './ActivityPanel.tsx'
import { useActivityT } from './texts.ts'

export function ActivityScreen({ account, onClose }: { account: WalletAccount; onClose: () => void }) {
  const t = useActivityT()
  return (
    <Panel label={t('activity.title')} onClose={onClose}>
      <PanelBar title={t('activity.title')} onClose={onClose} />
      <ActivityPanel account={account} />
    </Panel>
  )
}
