// What the unlocked wallet shows, as data: links, buttons, the agent and the back key are events on it.

import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import type { PanelId, ViewId } from '#app/ui/viewId.ts'

export const TABS = ['wallet', 'trade', 'messages', 'agent', 'nfts', 'settings'] as const
export type TabId = (typeof TABS)[number]

/** Plain values for the panels that take them; each reads only the fields it knows. */
export interface PanelPrefill {
  to?: string
  amount?: string
  pay?: string
  tab?: 'supply' | 'borrow'
  asset?: string
}

/** What is handed from one screen to the next. A feature whose panel takes something of its own adds a field. */
export interface Handed {
  /** The holding that the next panel is about. */
  row?: PortfolioRow
  prefill?: PanelPrefill
}

export interface MainState {
  tab: TabId
  view: ViewId
  handed: Handed
}

export type MainEvent =
  /** Without `handed` the panel starts with nothing chosen. */
  { is: 'opened'; view: ViewId; handed?: Handed } | { is: 'closed' } | { is: 'went'; tab: TabId }

export const MAIN_START: MainState = { tab: 'wallet', view: 'none', handed: {} }

/** `clearedBy`: what is forgotten when a panel closes, from the panel table. */
export function mainStep(
  state: MainState,
  event: MainEvent,
  clearedBy: (panel: PanelId) => readonly (keyof Handed)[],
): MainState {
  switch (event.is) {
    case 'opened': {
      if (event.view === 'none') return mainStep(state, { is: 'closed' }, clearedBy)
      const { row: _, ...others } = state.handed
      return { ...state, view: event.view, handed: { ...others, ...event.handed } }
    }
    case 'closed': {
      if (state.view === 'none') return state
      const handed = { ...state.handed }
      for (const field of ['prefill', ...clearedBy(state.view)] as const) delete handed[field]
      return { ...state, view: 'none', handed }
    }
    case 'went':
      return { ...state, tab: event.tab }
  }
}
