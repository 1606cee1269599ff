import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { Button } from '#app/ui/Button.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { NothingSent } from '#intents/screens/NothingSent.tsx'
import { useTransferT } from '#pq/transfer/texts.ts'

import { RecentTransfers } from './RecentTransfers.tsx'
import { TransferForm } from './TransferForm.tsx'
import { TransferOrder } from './TransferOrder.tsx'
import { type TransferPanel, useTransferPanel } from './useTransferPanel.ts'

export function PQTransferPanel({ account, onClose }: PanelProps<'pqtransfer'>) {
  const t = useTransferT()
  const title = usePanelName()('pqtransfer')
  const panel = useTransferPanel(account)
  const close = useBusyClose(onClose, panel.isCreating)
  const { step } = panel
  if (step.at === 'order')
    return <TransferOrder key={step.record.depositAddress} panel={panel} {...step} onClose={onClose} />
  return (
    <Panel label={title} onClose={close}>
      <PanelBar title={title} onClose={close} closeDisabled={panel.isCreating} />
      {account.kind === 'hd' ? <Body panel={panel} /> : <Notice icon="key">{t('imported')}</Notice>}
    </Panel>
  )
}

function Body({ panel }: { panel: TransferPanel }) {
  const t = useTransferT()
  const common = useCommonT()
  const { step, catalogue } = panel
  if (step.at === 'error') return <NothingSent why={step.message} onBack={panel.back} />
  return (
    <>
      <p className="z-text">{t('intro')}</p>
      {catalogue.data ? (
        <TransferForm panel={panel} />
      ) : catalogue.isError ? (
        <Empty title={humanizeError(catalogue.error, t('unreachable'))}>
          <Button onClick={() => void catalogue.refetch()}>{common('act.retry')}</Button>
        </Empty>
      ) : (
        <GhostRows />
      )}
      <RecentTransfers records={panel.records} onOpen={panel.isCreating ? undefined : panel.show} />
    </>
  )
}
