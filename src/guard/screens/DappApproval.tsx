import './sites.css'

import { useCommonT } from '#app/i18n/common.ts'
import { useModalHold } from '#app/session/useModalHold.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { dismissNotice } from '#guard/pipeline/sitePipeline.ts'
import { isAsking, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

import { RequestSheet } from './RequestSheet.tsx'
import { useDappT } from './texts.ts'

const OVER_EVERYTHING = 90

/** The first waiting request of any site. It leaves only by Reject or Approve. */
export function DappApproval() {
  const t = useDappT()
  const common = useCommonT()
  const state = useSiteQueue()
  useModalHold(isAsking(state))
  const { queue, notice } = state
  const [entry] = queue
  if (notice !== undefined) {
    return (
      <Panel z={OVER_EVERYTHING} label={t('dappApproval.notice')} onClose={dismissNotice}>
        <PanelBar title={t('dappApproval.notice')} small />
        <WarningBox tone="bad">{notice}</WarningBox>
        <Footer>
          <BigButton variant="ghost" onClick={dismissNotice}>
            {common('act.close')}
          </BigButton>
        </Footer>
      </Panel>
    )
  }
  if (!entry) return null
  return (
    <Panel key={entry.id} z={OVER_EVERYTHING} label={entry.meta.human}>
      <RequestSheet entry={entry} waiting={queue.length - 1} />
    </Panel>
  )
}
