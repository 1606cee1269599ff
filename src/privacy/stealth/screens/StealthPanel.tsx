import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { MonFundingSection } from '#privacy/stealth/funding/MonFundingSection.tsx'
import type { FundingTarget } from '#privacy/stealth/funding/monFunding.ts'

import { PayByName } from './PayByName.tsx'
import { PaymentsToMe } from './PaymentsToMe.tsx'
import { ReceivingSetUp } from './ReceivingSetUp.tsx'
import { useStealthT } from './texts.ts'

type StealthPanelProps = PanelProps<'stealth'> & { portfolio: Portfolio | undefined }
type ReceiveProps = PanelProps<'privatereceive'> & Pick<StealthPanelProps, 'portfolio'>

export const StealthPanel = (props: StealthPanelProps) => <PrivatePayments {...props} />

/** The receiving half alone. */
export const PrivateReceivePanel = (props: ReceiveProps) => <PrivatePayments {...props} receiveOnly />

function PrivatePayments({
  account,
  portfolio,
  onClose,
  receiveOnly = false,
  moves,
}: ReceiveProps & { receiveOnly?: boolean }) {
  const t = useStealthT()
  const [funding, setFunding] = useState<FundingTarget>()
  // What was read before the MON arrived is old then.
  const [funded, setFunded] = useState(0)
  const title = usePanelName()(receiveOnly ? 'privatereceive' : 'stealth')
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <p className="z-text">{t('st.intro')}</p>
      <ReceivingSetUp key={`setup ${funded}`} account={account} onFund={setFunding} />
      <PaymentsToMe key={`payments ${funded}`} account={account} moves={moves} onFund={setFunding} />
      {!receiveOnly && (
        <Section title={t('st.payHead')}>
          <PayByName />
        </Section>
      )}
      {funding && (
        <MonFundingSection
          account={account}
          portfolio={portfolio}
          target={funding}
          onClose={() => {
            setFunding(undefined)
            setFunded(funded + 1)
          }}
        />
      )}
    </Panel>
  )
}
