import { useCallback, useEffect, useReducer } from 'react'

import { isSheetBusy } from '#app/session/useBusyClose.ts'
import type { ViewId } from '#app/ui/viewId.ts'

import { MAIN_START, mainStep, type Handed, type MainEvent, type MainState, type TabId } from './mainState.ts'
import { clearedBy } from './panels.tsx'

export interface MainView extends MainState {
  open: (view: ViewId, handed?: Handed) => void
  close: () => void
  go: (tab: TabId) => void
}

export function useMainView(): MainView {
  const [state, send] = useReducer(
    (state: MainState, event: MainEvent) => mainStep(state, event, clearedBy),
    MAIN_START,
  )
  const open = useCallback(
    (view: ViewId, handed?: Handed) => send({ is: 'opened', view, ...(handed && { handed }) }),
    [],
  )
  const close = useCallback(() => send({ is: 'closed' }), [])
  const go = useCallback((tab: TabId) => send({ is: 'went', tab }), [])
  usePanelHistory(state.view, close)
  return { ...state, open, close, go }
}

/** A chain of panels takes one entry of the browser's history, so one step back leads to the screen under them. */
function usePanelHistory(view: ViewId, close: () => void): void {
  useEffect(() => {
    if (view === 'none') return
    const entry = { zelvarPanel: view }
    if (hasEntry()) history.replaceState(entry, '')
    else history.pushState(entry, '')
    const back = () => {
      // A panel in the middle of a payment stays.
      if (isSheetBusy()) history.pushState(entry, '')
      else close()
    }
    window.addEventListener('popstate', back)
    return () => window.removeEventListener('popstate', back)
  }, [view, close])
  useEffect(() => {
    if (view === 'none' && hasEntry()) history.back()
  }, [view])
}

function hasEntry(): boolean {
  const state: unknown = history.state
  return typeof state === 'object' && state !== null && 'zelvarPanel' in state
}
