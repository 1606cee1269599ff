import { type ReactNode, useState } from 'react'

import type { LayoutSpec } from '#app/settings/core/layouts.ts'
import { enabledNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { hasPanel } from '#app/shell/panels.tsx'
import type { TabContext } from '#app/shell/tabs.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { ActivityPanel } from '#portfolio/activity/ActivityPanel.tsx'
import { PortfolioTokenList } from '#portfolio/token/PortfolioTokenList.tsx'
import { PendingStrip } from '#send/pending/PendingStrip.tsx'
import { useWatchForMoney } from '#simple/home/useWatchForMoney.ts'

import { DurableStorageBanner } from './DurableStorageBanner.tsx'
import { Fold, MoreFold } from './Fold.tsx'
import { HomeActions } from './HomeActions.tsx'
import { HomeBase } from './HomeBase.tsx'
import { InsightCards } from './InsightCards.tsx'
import { NoticeStack } from './NoticeStack.tsx'
import { PasskeyOffer } from './PasskeyOffer.tsx'
import { SideColumn } from './SideColumn.tsx'
import { useHomeT } from './texts.ts'
import { useWideScreen } from './useWideScreen.ts'

/** The first tab: everything that the account has, in the order that the person chose. */
export function HomeScreen(context: TabContext) {
  const { account, portfolio, layout, refreshing, open } = context
  useWatchForMoney(account, portfolio?.rows.every(({ raw }) => raw === 0n) ?? false)
  const parts: Parts = {
    pending: (
      <PanelErrorBoundary label="Pending" inline>
        <PendingStrip account={account} portfolio={portfolio} />
      </PanelErrorBoundary>
    ),
    balance: (
      <div className="z-column">
        <PortfolioTokenList
          account={account}
          onSelect={(row) => open('token', { row })}
          onReceive={() => open('receive')}
          onBuy={hasPanel('buycard') ? () => open('buycard') : undefined}
          onRefresh={() => void refreshing.refresh()}
          cooling={refreshing.cooling}
          belowBalance={<HomeActions variant={layout.actions} {...context} />}
        />
      </div>
    ),
    storage: <DurableStorageBanner />,
    insights: <InsightCards portfolio={portfolio} open={open} />,
    offer: <PasskeyOffer />,
    homeBase: <HomeBase />,
    shortcuts: <Shortcuts {...context} />,
    activity: (
      <PanelErrorBoundary label="Activity" inline>
        <ActivityPanel account={account} preview={{ count: 5, onSeeAll: () => open('activity') }} />
      </PanelErrorBoundary>
    ),
    side: <SideColumn />,
  }
  const Arrangement = ARRANGEMENTS[layout.home]
  return <Arrangement {...parts} />
}

type Parts = Readonly<
  Record<
    'storage' | 'pending' | 'insights' | 'balance' | 'offer' | 'homeBase' | 'shortcuts' | 'activity' | 'side',
    ReactNode
  >
>

const ARRANGEMENTS: Readonly<Record<LayoutSpec['home'], (parts: Parts) => ReactNode>> = {
  full: Full,
  'actions-first': Full,
  focus: Focus,
  dashboard: Dashboard,
}

function Full({ storage, pending, insights, balance, offer, homeBase, shortcuts, activity, side }: Parts) {
  return (
    <div className="z-home z-home--full">
      <div className="z-column">
        <NoticeStack>
          {storage}
          {insights}
          {offer}
        </NoticeStack>
        {pending}
        {balance}
        {shortcuts}
        {activity}
        {homeBase}
      </div>
      <FoldedSide>{side}</FoldedSide>
    </div>
  )
}

/** Little to look at: the balance, and the rest on demand. */
function Focus({ storage, pending, insights, balance, offer, homeBase, shortcuts, activity, side }: Parts) {
  return (
    <div className="z-home z-home--focus">
      {storage}
      {pending}
      {insights}
      {balance}
      <MoreFold>
        {offer}
        {homeBase}
        {shortcuts}
        {activity}
        {side}
      </MoreFold>
    </div>
  )
}

function Dashboard({
  storage,
  pending,
  insights,
  balance,
  offer,
  homeBase,
  shortcuts,
  activity,
  side,
}: Parts) {
  return (
    <>
      {storage}
      {offer}
      {pending}
      {insights}
      <div className="z-home z-home--dashboard">
        {balance}
        <div className="z-column">
          {homeBase}
          {shortcuts}
          {activity}
        </div>
        {side}
      </div>
    </>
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

function Shortcuts({ open }: TabContext) {
  const t = useHomeT()
  const shortcuts = [
    { id: 'privatemonad', icon: 'lock', name: t('shortcut.private'), note: t('shortcut.private.sub') },
    { id: 'passwords', icon: 'key', name: t('shortcut.passwords'), note: t('shortcut.passwords.sub') },
  ] as const
  const there = shortcuts.filter(({ id }) => hasPanel(id))
  if (there.length === 0) return null
  return (
    <Rows>
      {there.map(({ id, ...row }) => (
        <Row key={id} {...row} go onClick={() => open(id)} />
      ))}
    </Rows>
  )
}
