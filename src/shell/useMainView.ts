import { useEffect, useLayoutEffect, useMemo, useReducer, useRef } from 'react'

import { isSheetBusy } from '#app/session/useBusyClose.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { pushOpenPanel } from '#app/ui/openPanels.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { closeTopSurface, closeUpperSurface, isPageCovered, onSurfaces } from '#app/ui/useModalLock.ts'

import { leavePanel } from './leavePanel.ts'
import {
  MAIN_START,
  mainStep,
  type Handed,
  type MainEvent,
  type MainState,
  type ScreenId,
  type TabId,
} from './mainState.ts'
import { keepPanelHistory, type PanelHistory } from './panelHistory.ts'
import { hasPanel } from './panels.tsx'

/** Stays the same while the main view lives, so that a shell isn't drawn again when a panel opens over it. */
export interface MainActions {
  /** Everything that is asked of the main view. What has no screen opens nothing. */
  tell: (event: MainEvent) => void
  open: (view: ScreenId | 'none', handed?: Handed) => void
  close: () => void
  go: (tab: TabId) => void
}

export function useMainView(): [MainState, MainActions] {
  const [state, send] = useReducer(mainStep, MAIN_START)
  const does = useMemo((): MainActions => {
    const tell = (event: MainEvent) => {
      if (event.is !== 'opened' || hasPanel(event.view)) send(event)
    }
    const close = () => send({ is: 'closed' })
    const open = (view: ScreenId | 'none', handed?: Handed) =>
      view === 'none' ? close() : tell({ is: 'opened', view, ...(handed && { handed }) })
    return { tell, open, close, go: (tab: TabId) => send({ is: 'went', tab }) }
  }, [])
  usePanelHistory(state, does.close)
  usePanelLeave(state, does.tell)
  return [state, does]
}

function usePanelHistory({ view, shown }: MainState, close: () => void): void {
  // The sheets of the everyday shell have steps of their own.
  const withSheets = useSettingsStore((settings) => settings.uiMode !== 'simple')
  const history = useRef<PanelHistory>(undefined)
  const onBack = useLatestCallback(() => (view === 'none' ? closeTopSurface() : close()))
  useEffect(() => {
    const keeper = keepPanelHistory({ mayClose: () => !isSheetBusy() && !closeUpperSurface(), onBack })
    history.current = keeper
    return keeper.stop
  }, [onBack])
  useEffect(() => {
    const follow = () => {
      const sheet = withSheets && shown === 'none' && isPageCovered() ? 'sheet' : undefined
      history.current?.follow(view === 'none' ? sheet : view)
    }
    follow()
    return onSurfaces(follow)
  }, [view, shown, withSheets])
}

function usePanelLeave({ view, shown }: MainState, tell: (event: MainEvent) => void): void {
  useLayoutEffect(() => (view === 'none' ? undefined : pushOpenPanel(view)), [view])
  useLayoutEffect(
    () => (view === 'none' && shown !== 'none' ? leavePanel(() => tell({ is: 'left' })) : undefined),
    [view, shown, tell],
  )
}
