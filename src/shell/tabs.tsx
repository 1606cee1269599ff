// A tab that no room fills is not offered.

import type { ComponentType } from 'react'

import { FEATURE_TILES } from '#app/guide/features/featureTiles.ts'
import type { LayoutSpec } from '#app/settings/core/layouts.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import type { PortfolioRefresh } from '#portfolio/usePortfolioRefresh.ts'

import { HomeScreen } from './home/HomeScreen.tsx'
import { type TabId, NAV_TABS } from './mainState.ts'
import type { MainActions } from './useMainView.ts'
import { hasPanel, ROOMS } from './wiring/rooms.ts'
import type { TabProps } from './wiring/RoomWiring.ts'

export interface TabContext extends TabProps, MainActions {
  layout: LayoutSpec
  refreshing: Pick<PortfolioRefresh, 'refresh' | 'cooling'>
}

const loading = () => <GhostRows />
const TradeHub = lazyScreen(() => import('./hub/TradeHub.tsx').then((file) => file.TradeHub), loading)
const SettingsPanel = lazyScreen(
  () => import('#settings/SettingsPanel.tsx').then((file) => file.SettingsPanel),
  loading,
)

export const TAB_SCREENS: { readonly [Tab in TabId]?: ComponentType<TabContext> } = {
  wallet: HomeScreen,
  ...(FEATURE_TILES.some(({ opens }) => hasPanel(opens)) && { trade: TradeHub }),
  settings: ({ go }) => <SettingsPanel embedded onClose={() => go('wallet')} />,
  ...Object.fromEntries(
    ROOMS.flatMap(({ tabs = {} }) => Object.entries(tabs)).map(([tab, { load }]) => [
      tab,
      lazyScreen(load, loading),
    ]),
  ),
}

export const openTabs: readonly TabId[] = NAV_TABS.filter((tab) => TAB_SCREENS[tab])
