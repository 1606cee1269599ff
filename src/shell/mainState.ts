import type { PanelId } from '#app/navigation/PanelId.ts'

export const NAV_TABS = ['wallet', 'trade', 'messages', 'agent', 'nfts', 'settings'] as const
export type TabId = (typeof NAV_TABS)[number]

export interface MainState {
  tab: TabId
  /** What is open. */
  view: PanelId | 'none'
  /** What is drawn: a screen that was closed stays until it has left. */
  shown: PanelId | 'none'
  /** Belongs to the screen that is drawn, and goes with it. */
  args: object
  /** Counts what was opened: each time begins afresh. */
  opening: number
}

/** `tab` is where the person is after closing it. */
export interface Opened {
  is: 'opened'
  view: PanelId
  args?: object | undefined
  tab?: TabId
}

export type MainEvent = Opened | { is: 'closed' } | { is: 'left' } | { is: 'went'; tab: TabId }

export const MAIN_START: MainState = { tab: 'wallet', view: 'none', shown: 'none', args: {}, opening: 0 }

export function mainStep(state: MainState, event: MainEvent): MainState {
  switch (event.is) {
    case 'opened': {
      const { view, args = {}, tab = state.tab } = event
      return { tab, view, shown: view, args, opening: state.opening + 1 }
    }
    case 'closed':
      return state.view === 'none' ? state : { ...state, view: 'none' }
    case 'left':
      return state.view === 'none' ? { ...state, shown: 'none', args: {} } : state
    case 'went':
      return { ...state, tab: event.tab }
  }
}
