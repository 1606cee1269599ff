import { type ReactNode, useDeferredValue, useState } from 'react'

import type { LayoutSpec } from '#app/settings/core/layouts.ts'
import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import type { TabContext } from '#shell/tabs.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { NoticeStack } from '#app/ui/NoticeStack.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { useWideScreen } from '#app/ui/useWideScreen.ts'
import { ActivityPreview } from '#portfolio/activity/ActivityPreview.tsx'
import { PortfolioTokenList } from '#portfolio/token/PortfolioTokenList.tsx'
import { useHomeFacts } from '#portfolio/useHomeFacts.ts'
import { usePortfolio } from '#portfolio/usePortfolio.ts'
import { useWatchForMoney } from '#portfolio/useWatchForMoney.ts'
import { HomeCards } from '#shell/wiring/LazyRows.tsx'
import type { CardPlace } from '#shell/wiring/RoomWiring.ts'

import { DurableStorageBanner } from './DurableStorageBanner.tsx'
import { Fold, MoreFold } from './Fold.tsx'
import { HomeActions } from './HomeActions.tsx'
import { HomeBase } from './HomeBase.tsx'
import { InsightCards } from './InsightCards.tsx'
import { PasskeyOffer } from './PasskeyOffer.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { SideColumn } from './SideColumn.tsx'
import { useHomeT } from './texts.ts'

const NotInTotal = lazyScreen(() => import('#defi/positions/NotInTotal.tsx').then((file) => file.NotInTotal))
const PendingStrip = lazyScreen(() =>
  import('#send/pending/PendingStrip.tsx').then((file) => file.PendingStrip),
)

export function HomeScreen(context: TabContext) {
  const { account, portfolio, layout, refreshing, open, has } = context
  useWatchForMoney(account, useHomeFacts(account))
  const { isPending } = usePortfolio(account)
  const isRead = useDeferredValue(!isPending, false)
  const cards = (place: CardPlace) => <HomeCards place={place} account={account} portfolio={portfolio} />
  const parts: Parts = {
    balance: (
      <div className="z-column">
        <PortfolioTokenList
          account={account}
          onSelect={(row) => open('token', { row })}
          onReceive={() => open('receive')}
          onBuy={has('buycard') ? () => open('buycard') : undefined}
          onRefresh={() => void refreshing.refresh()}
          cooling={refreshing.cooling}
          leavesOut={
            <PanelErrorBoundary label="Deposits" inline>
              <NotInTotal account={account} />
            </PanelErrorBoundary>
          }
          belowBalance={<HomeActions variant={layout.actions} {...context} />}
          notices={
            <NoticeStack accountId={account.id}>
              <PanelErrorBoundary label="Pending" inline>
                <PendingStrip account={account} portfolio={portfolio} />
              </PanelErrorBoundary>
              {cards('notices')}
              <DurableStorageBanner />
              <InsightCards account={account} portfolio={portfolio} open={open} />
              {layout.home !== 'focus' && <PasskeyOffer />}
            </NoticeStack>
          }
        />
      </div>
    ),
    offer: <PasskeyOffer />,
    homeBase: <HomeBase />,
    more: isRead && (
      <>
        {cards('search')}
        {cards('positions')}
        <Shortcuts open={open} />
        <PanelErrorBoundary label="Activity" inline>
          <ActivityPreview account={account} count={5} onSeeAll={() => open('activity')} />
        </PanelErrorBoundary>
      </>
    ),
    side: <SideColumn />,
  }
  const Arrangement = ARRANGEMENTS[layout.home]
  return <Arrangement {...parts} />
}

type Parts = Readonly<Record<'balance' | 'more' | 'offer' | 'homeBase' | 'side', ReactNode>>

const ARRANGEMENTS: Readonly<Record<LayoutSpec['home'], (parts: Parts) => ReactNode>> = {
  full: Full,
  'actions-first': Full,
  focus: Focus,
  dashboard: Dashboard,
}

function Full(home: Parts) {
  return (
    <div className="z-home z-home--full">
      <div className="z-column">
        {home.balance}
        {home.more}
        {home.homeBase}
      </div>
      <FoldedSide>{home.side}</FoldedSide>
    </div>
  )
}

function Focus(home: Parts) {
  return (
    <div className="z-home z-home--focus">
      {home.balance}
      <MoreFold>
        {home.offer}
        {home.homeBase}
        {home.more}
        {home.side}
      </MoreFold>
    </div>
  )
}

function Dashboard(home: Parts) {
  return (
    <div className="z-home z-home--dashboard">
      {home.balance}
      <div className="z-column">
        {home.homeBase}
        {home.more}
      </div>
      {home.side}
    </div>
  )
}

function FoldedSide({ children }: { children: ReactNode }) {
  const t = useHomeT()
  const wide = useWideScreen()
  const count = useSettingsStore((settings) => enabledNetworks(settings).length)
  const [open, setOpen] = useState(false)
  if (wide) return children
  return (
    <Fold title={t('fold.title')} note={t('fold.sub', { count })} open={open} onToggle={() => setOpen(!open)}>
      {children}
    </Fold>
  )
}
