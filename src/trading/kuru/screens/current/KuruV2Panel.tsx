import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Columns } from '#app/ui/Columns.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { kuru2MarketIdFrom } from '#portfolio/kuru/core/kuru2Markets.ts'
import { KuruScreen, type KuruTab } from '#trading/kuru/screens/KuruScreen.tsx'

import { KuruV2AccountCard } from './KuruV2AccountCard.tsx'
import { OpenOrders2, PastOrders2 } from './orders2.tsx'
import { useKuruV2T } from './texts.ts'
import { TradeTab2 } from './TradeTab2.tsx'
import { useKuruV2 } from './useKuruV2.ts'

export function KuruV2Panel({
  account,
  onClose,
  initialMarket,
  prefill,
  legacyHint,
  onLegacy,
}: PanelProps<'kuru'> & { legacyHint: boolean; onLegacy: () => void }) {
  const t = useKuruV2T()
  const title = usePanelName()('kuru')
  const [tab, setTab] = useState<KuruTab>('trade')
  const kuru = useKuruV2(
    account,
    kuru2MarketIdFrom(initialMarket) ?? kuru2MarketIdFrom(prefill?.market),
    prefill,
  )
  const { desk, orders } = kuru
  const { busy } = desk.action
  const legacyButton = (
    <button className="z-chip" type="button" disabled={busy} onClick={onLegacy}>
      {t('kuru.v2.legacyBtn')}
    </button>
  )
  return (
    <KuruScreen
      bar={{ title, note: t('kuru.v2.subtitle'), children: legacyButton }}
      banner={
        legacyHint && (
          <Notice tone="wait" icon="warn">
            {renderRichText(t('kuru.v2.legacyHint'), {
              a: (words) => !busy && <LinkButton onClick={onLegacy}>{words}</LinkButton>,
            })}
          </Notice>
        )
      }
      tabs={['trade', 'orders', 'account']}
      tab={tab}
      onTab={setTab}
      orderCount={orders ? orders.open.length + orders.foreign.length : 0}
      desk={desk}
      loading={kuru.loading}
      error={kuru.error}
      onClose={onClose}
    >
      {tab === 'trade' && <TradeTab2 kuru={kuru} />}
      {tab === 'orders' && (
        <Columns>
          <OpenOrders2 kuru={kuru} />
          <PastOrders2 kuru={kuru} />
        </Columns>
      )}
      {tab === 'account' && <KuruV2AccountCard desk={desk} />}
    </KuruScreen>
  )
}
