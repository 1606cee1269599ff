// What the unlocked wallet shows, as data: links, buttons, the agent and the back key are events on it.

import type { PanelId } from '#app/ui/viewId.ts'
import type { OrderPrefill } from '#orders/ordersLoop.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

export const TABS = ['wallet', 'trade', 'messages', 'agent', 'nfts', 'settings'] as const
export type TabId = (typeof TABS)[number]

/** What can cover the shell, one at a time: the panels, the page of one holding, and all that happened. */
export type ScreenId = PanelId | 'token' | 'activity'

/** Plain values for the panels that take them; each reads only the fields it knows. */
export interface PanelPrefill {
  to?: string
  amount?: string
  pay?: string
  tab?: 'supply' | 'borrow'
  asset?: string
}

/** What a screen is opened with. A feature whose panel takes something of its own adds a field. */
export interface Handed {
  /** The holding that the screen is about. */
  row?: PortfolioRow
  prefill?: PanelPrefill
  /** Of a site that asks to be connected. */
  uri?: string
  order?: OrderPrefill
}

export interface MainState {
  tab: TabId
  /** What is open. */
  view: ScreenId | 'none'
  /** What is drawn: a screen that was closed stays until it has left. */
  shown: ScreenId | 'none'
  /** Belongs to the screen that is drawn, and goes with it. */
  handed: Handed
  /** Counts what was opened: each time begins afresh. */
  opening: number
}

/** `tab` is where the person is after closing it. */
export interface Opened {
  is: 'opened'
  view: ScreenId
  handed?: Handed
  tab?: TabId
}

export type MainEvent = Opened | { is: 'closed' } | { is: 'left' } | { is: 'went'; tab: TabId }

export const MAIN_START: MainState = { tab: 'wallet', view: 'none', shown: 'none', handed: {}, opening: 0 }

export function mainStep(state: MainState, event: MainEvent): MainState {
  switch (event.is) {
    case 'opened': {
      const { view, handed = {}, tab = state.tab } = event
      return { tab, view, shown: view, handed, opening: state.opening + 1 }
    }
    case 'closed':
      return state.view === 'none' ? state : { ...state, view: 'none' }
    case 'left':
      return state.view === 'none' ? { ...state, shown: 'none', handed: {} } : state
    case 'went':
      return { ...state, tab: event.tab }
  }
}
