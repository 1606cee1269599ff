import { useState } from 'react'

import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { quantus } from '#config/deployment/quantus.ts'
import { CoinBalance } from '#otherchains/parts/CoinBalance.tsx'
import { ExplorerLink } from '#otherchains/parts/ExplorerLink.tsx'
import { GetCoinRows } from '#otherchains/parts/GetCoinRows.tsx'
import { useChainPartsT } from '#otherchains/parts/texts.ts'
import { whyNoSend } from '#otherchains/parts/whyNoSend.ts'
import { isNativeCoin } from '#portfolio/core/holdingKey.ts'
import { canSendHolding } from '#portfolio/core/holdingSendTarget.ts'
import { useExternalBalances } from '#portfolio/external/useExternalBalances.ts'
import { HoldingSendScreen } from '#send/holding/HoldingSendScreen.tsx'
import { useQuantusAddress } from '#send/receive/useQuantusAddress.ts'
import { QTC } from '#swap/form/intentsCoins.ts'

import { useQuantusT } from './texts.ts'

export function QuantusPanel({ account, onClose }: PanelProps<'quantus'>) {
  const t = useQuantusT()
  const parts = useChainPartsT()
  const address = useQuantusAddress(account)
  const holdings = useExternalBalances(account)
  const [isSending, setIsSending] = useState(false)
  const qtc = holdings.data?.find((holding) => isNativeCoin(holding, 'QTC'))
  if (isSending)
    return (
      <HoldingSendScreen
        target={{ kind: 'quantus' }}
        account={account}
        max={qtc?.amount ?? 0}
        maxRaw={qtc?.raw}
        onClose={() => setIsSending(false)}
      />
    )
  const isUnread = holdings.isError || (holdings.isFetched && qtc && (qtc.amount === null || qtc.stale))
  return (
    <Panel label="Quantus" onClose={onClose}>
      <PanelBar
        mark={<TokenIcon {...QTC.token} size={44} />}
        title="Quantus"
        note={t('sub')}
        onClose={onClose}
      />
      <Columns>
        <div className="z-group">
          <CoinBalance symbol="QTC" amount={qtc?.amount} usd={qtc?.usd} silent={isUnread && 'Quantus'} />
          <AddressBlock
            label={parts('address', { network: 'Quantus' })}
            address={address}
            note={t('addressNote')}
            oneOfMany
          />
          {!address && <Notice icon="key">{t('deriving')}</Notice>}
        </div>
        <div className="z-group">
          <GetCoinRows coin={QTC} />
          {address && <ExplorerLink href={`${quantus.accounts}/${address}`} />}
          <Section title={t('why')}>
            <div className="z-group">
              <p className="z-text">{t('why1')}</p>
              <p className="z-text">{t('why2')}</p>
              <p className="z-text">{t('why3')}</p>
            </div>
          </Section>
        </div>
      </Columns>
      <Footer stays>
        <BigButton
          disabled={!qtc || !canSendHolding(qtc)}
          missing={
            address && whyNoSend(QTC.token.symbol, isUnread ? null : holdings.data && (qtc?.amount ?? 0))
          }
          onClick={() => setIsSending(true)}
        >
          {parts('send', QTC.token)}
        </BigButton>
      </Footer>
    </Panel>
  )
}
