// What stands behind each main tab of the power shell. A feature adds its line; a tab without one is not offered.

import { lazy, type ReactNode } from 'react'

import type { LayoutSpec } from '#app/settings/core/layouts.ts'
import type { PortfolioRefresh } from '#portfolio/usePortfolioRefresh.ts'

import { HomeScreen } from './home/HomeScreen.tsx'
import { HUB_TILES } from './hub/hubTiles.ts'
import { type TabId, TABS } from './mainState.ts'
import { hasPanel, type PanelContext, settingsHost, SettingsPanel } from './panels.tsx'

export interface TabContext extends Omit<PanelContext, 'handed'> {
  layout: LayoutSpec
  refreshing: Pick<PortfolioRefresh, 'refresh' | 'cooling'>
  go: (tab: TabId) => void
}

const TradeHub = lazy(() => import('./hub/TradeHub.tsx').then((file) => ({ default: file.TradeHub })))

const CONTENT: { readonly [Tab in TabId]?: (context: TabContext) => ReactNode } = {
  wallet: (context) => <HomeScreen {...context} />,
  ...(HUB_TILES.some(({ opens }) => hasPanel(opens)) && {
    trade: (context: TabContext) => <TradeHub {...context} />,
  }),
  settings: ({ go, ...context }) => (
    <SettingsPanel {...settingsHost(context)} embedded onClose={() => go('wallet')} />
  ),
}

export const openTabs: readonly TabId[] = TABS.filter((tab) => CONTENT[tab])

export const drawTab = (tab: TabId, context: TabContext): ReactNode => CONTENT[tab]?.(context)
