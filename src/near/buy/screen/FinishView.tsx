import { useCommonT } from '#app/i18n/common.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import type { MoonPhase } from '#app/ui/Moon.tsx'
import { OutcomeView } from '#app/ui/OutcomeView.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { nearExplorerTx } from '#chains/near/nearTxStatus.ts'
import type { NearBuyRecord } from '#near/buy/core/nearBuyRecord.ts'
import { nearT } from '#near/texts.ts'

import { buyT, useBuyT } from './texts.ts'
import type { FinishingBuy } from './useFinishBuy.ts'

interface FinishViewProps {
  record: NearBuyRecord
  finishing: FinishingBuy
  onClose: () => void
}

/** A buy whose deposit is out. It never offers to pay again, only to resume. */
export function FinishView({ record, finishing, onClose }: FinishViewProps) {
  const t = useBuyT()
  const common = useCommonT()
  const { action } = finishing
  const close = useBusyClose(onClose, action.busy)
  const result = action.ending?.is === 'done' ? action.ending.result : undefined
  const { hash, ...outcome } = pageOf(record, action)
  return (
    <Panel label={t('buy.title', record)} onClose={close}>
      <PanelBar small title={t('buy.title', record)} onClose={close} closeDisabled={action.busy} />
      <OutcomeView {...outcome} />
      <Facts
        pane
        facts={{
          [t('buy.paid')]: result?.is !== 'stopped' && record.paid,
          [nearT('receipt')]: hash && <ReceiptLink hash={hash} href={nearExplorerTx(hash)} />,
        }}
      />
      <Footer>
        {action.busy && (
          <BigButton variant="ghost" busy>
            {action.status}
          </BigButton>
        )}
        {result?.is === 'done' && <BigButton onClick={close}>{common('act.done')}</BigButton>}
        {result?.is === 'stopped' && result.canResume && (
          <BigButton onClick={() => finishing.finish({ record })}>{t('buy.resume')}</BigButton>
        )}
        {result?.is === 'stopped' && (
          <BigButton variant="plain" onClick={finishing.leave}>
            {common('act.back')}
          </BigButton>
        )}
      </Footer>
    </Panel>
  )
}

function pageOf(
  record: NearBuyRecord,
  { ending }: FinishingBuy['action'],
): { phase: MoonPhase; title: string; text: string; hash?: string | undefined } {
  if (!ending)
    return { phase: 'crescent', title: buyT('buy.underway', record), text: buyT('buy.keepOpen', record) }
  if (ending.is !== 'done')
    return {
      phase: 'half',
      title: buyT('buy.unsureTitle'),
      text: buyT('buy.unsure', record),
      hash: 'hash' in ending ? ending.hash : undefined,
    }
  const { result } = ending
  if (result.is === 'done')
    return {
      phase: 'full',
      title: buyT('buy.bought', record),
      text: result.note ?? nearT('showsOnHome'),
      hash: result.hash,
    }
  return {
    phase: result.canResume ? 'half' : 'new',
    title: buyT(result.canResume ? 'buy.notFinished' : 'buy.ended'),
    text: result.why,
  }
}
