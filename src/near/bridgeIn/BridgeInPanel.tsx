import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'

import { BridgeForm } from './BridgeForm.tsx'
import { BridgeOrderView } from './BridgeOrderView.tsx'
import { RecentBridges } from './RecentBridges.tsx'
import { useBridgeInT } from './texts.ts'
import { useBridgeIn } from './useBridgeIn.ts'

export function BridgeInPanel({ account, onClose, initial }: PanelProps<'bridgein'>) {
  const t = useBridgeInT()
  const title = usePanelName()('bridgein')
  const bridge = useBridgeIn(account, initial)
  const close = useBusyClose(onClose, bridge.isCreating)
  if (bridge.opened)
    return <BridgeOrderView account={account} bridge={bridge} order={bridge.opened} onClose={onClose} />
  return (
    <Panel label={title} onClose={close}>
      <PanelBar
        title={title}
        note={t('bridgeIn.subtitle')}
        onClose={close}
        closeDisabled={bridge.isCreating}
      />
      <BridgeForm bridge={bridge} />
      <RecentBridges orders={bridge.orders} onOpen={bridge.open} />
    </Panel>
  )
}
