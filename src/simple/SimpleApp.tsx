import './simple.css'

import { createElement, useEffect, useMemo, useState, type CSSProperties } from 'react'

import { AccountFace } from '#app/ui/AccountFace.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { Title } from '#app/ui/Title.tsx'
import { groupPortfolio } from '#portfolio/core/groupPortfolio.ts'
import { PullToRefresh } from '#portfolio/PullToRefresh.tsx'
import { useStockHoldings } from '#portfolio/stocks/useStockHoldings.ts'

import type { SimpleBridge } from './bridge.ts'
import { SimpleHome } from './home/SimpleHome.tsx'
import { Loading } from './Loading.tsx'
import type { TabProps } from './sheets/sheet.ts'
import { SheetContent } from './sheets/SheetContent.tsx'
import { sheetName } from './sheets/sheetName.ts'
import { useSheet } from './sheets/useSheet.ts'
import { SimpleBar } from './SimpleBar.tsx'
import { SIMPLE_TABS, type SimpleTab } from './tabs.ts'
import { useSimpleT } from './texts.ts'

export { preloadSections } from './home/SimpleHome.tsx'

const Explore = lazyScreen(
  () => import('./explore/Explore.tsx').then((file) => file.Explore),
  () => <ExploreComing />,
)
const Friends = lazyScreen(
  () => import('./friends/Friends.tsx').then((file) => file.Friends),
  () => <Loading />,
)

const Social = lazyScreen(
  async () => {
    const file = await import('#social/screens/Social.tsx')
    return ({ bridge }: TabProps) => <file.Social account={bridge.account} />
  },
  () => <Loading />,
)

/** In the shape that it will have, so that nothing moves. */
function ExploreComing() {
  const t = useSimpleT()
  return (
    <div className="simple-explore">
      <Title>{t('nav.explore')}</Title>
      <div className="z-chips z-chips--scroll">
        {[3, 3.5, 4, 5].map((width) => (
          <span key={width} className="z-chip">
            <Ghost width={width} />
          </span>
        ))}
      </div>
      <div className="z-input" />
      <Loading />
    </div>
  )
}

const LAZY_TABS = { explore: Explore, friends: Friends, social: Social }

export function SimpleApp({ bridge }: { bridge: SimpleBridge }) {
  const t = useSimpleT()
  const { sheet, leaving, openSheet, close } = useSheet()
  const [{ tab, from }, setTab] = useState<{ tab: SimpleTab; from?: 'left' | 'right' }>({ tab: 'home' })
  const { portfolio, external } = bridge
  const { data: stocks } = useStockHoldings(bridge.account)
  const groups = useMemo(
    () => groupPortfolio(portfolio, external.publicRows, stocks),
    [portfolio, external, stocks],
  )

  const isRead = portfolio !== undefined
  useEffect(() => {
    if (isRead) void Explore.preload()
  }, [isRead])

  const go = (next: SimpleTab) => {
    if (next === tab) return
    haptic()
    setTab({ tab: next, from: SIMPLE_TABS.indexOf(next) > SIMPLE_TABS.indexOf(tab) ? 'right' : 'left' })
  }
  const tap = (k: 'you' | 'everything') => {
    haptic()
    openSheet({ k })
  }
  const ask = () => {
    haptic('tick')
    openSheet({ k: 'ask' })
  }
  const behind = sheet && !leaving
  return (
    <>
      <div className={`simple ${behind ? 'is-behind' : ''}`} style={behind ? shrinkHere() : undefined}>
        <header className="z-bar simple-head">
          <button className="z-round" type="button" aria-label={t('nav.you')} onClick={() => tap('you')}>
            <AccountFace account={bridge.account} />
          </button>
          <IconButton icon="search" label={t('nav.everything')} raised onClick={() => tap('everything')} />
        </header>
        <PullToRefresh onRefresh={bridge.refresh}>
          <div key={tab} className="simple-tab" data-from={from}>
            {tab === 'home' ? (
              <SimpleHome bridge={bridge} groups={groups} stocks={stocks} openSheet={openSheet} />
            ) : (
              <PanelErrorBoundary label="This tab">
                {createElement(LAZY_TABS[tab], { bridge, groups, openSheet })}
              </PanelErrorBoundary>
            )}
          </div>
        </PullToRefresh>
      </div>
      {!sheet && <SimpleBar tab={tab} accountId={bridge.account.id} onGo={go} onAsk={ask} />}
      {sheet && (
        <BottomSheet
          className={`simple-sheet ${leaving ? 'is-leaving' : ''}`}
          label={sheetName(sheet, t)}
          onClose={() => close()}
          keepsStep
        >
          <SheetContent
            sheet={sheet}
            bridge={bridge}
            groups={groups}
            openSheet={openSheet}
            close={close}
            goToTab={go}
          />
        </BottomSheet>
      )}
    </>
  )
}

/** The page shrinks towards the middle of what is in sight, not of its whole length. */
function shrinkHere(): CSSProperties {
  return { transformOrigin: `50% ${window.scrollY + window.innerHeight / 2}px` }
}
