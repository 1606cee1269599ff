import './sites.css'

import { useCommonT } from '#app/i18n/common.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { useModalHold } from '#app/session/useModalHold.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { GetFeeCoin } from '#app/ui/flow/Reason.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { useModalLock } from '#app/ui/useModalLock.ts'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { dismissNotice, rejectSiteCall } from '#guard/pipeline/sitePipeline.ts'
import { isAsking, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

import { RequestSheet } from './RequestSheet.tsx'
import { useDappT } from './texts.ts'

const OVER_EVERYTHING = 90

/** The first waiting request of any site. Going back and Escape reject it; a press beside it does nothing. */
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
        <WarningBox tone="bad">{notice.why}</WarningBox>
        <Footer>
          <GetFeeCoin big need={notice.feeOn} onGo={dismissNotice} />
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
      <RequestSheet key={entry.repeats?.length} entry={entry} waiting={queue.length - 1} />
      <BackRejects id={entry.id} />
    </Panel>
  )
}

/** A surface of its own within the panel, which a press beside it would close otherwise. */
function BackRejects({ id }: { id: string }) {
  const isBusy = useSiteQueue(({ busyId }) => busyId !== undefined)
  useModalLock(useBusyClose(() => void rejectSiteCall(id), isBusy))
  return null
}
