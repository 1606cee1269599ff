import { useEffect, useLayoutEffect, useMemo, useReducer, useRef } from 'react'

import { keepPanelHistory, type PanelHistory } from '#app/navigation/panelHistory.ts'
import type { PanelId } from '#app/navigation/PanelId.ts'
import type { Panels } from '#app/navigation/usePanels.ts'
import { afterSheet } from '#app/navigation/sheetInFront.ts'
import { isSheetBusy } from '#app/session/useBusyClose.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { pushOpenPanel } from '#app/ui/openPanels.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import {
  closeTopSurface,
  closeUpperSurface,
  isPageCovered,
  isStepNeeded,
  onSurfaces,
} from '#app/ui/useModalLock.ts'
import { isAsking, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

import { leavePanel } from './leavePanel.ts'
import { MAIN_START, mainStep, type MainEvent, type MainState, type Opened, type TabId } from './mainState.ts'
import { canOpen, hasPanel } from './wiring/rooms.ts'
import type { Arrival } from './wiring/RoomWiring.ts'

/** Stays the same while the main view lives, so that a shell isn't drawn again when a panel opens over it. */
export interface MainActions extends Panels {
  /** `open`, for a destination that came as data. */
  arrive: (arrival: Arrival) => void
  go: (tab: TabId) => void
}

export function useMainView(): [MainState, MainActions] {
  const [state, send] = useReducer(mainStep, MAIN_START)
  const does = useMemo((): MainActions => {
    const show = (opened: Omit<Opened, 'is'>) => {
      if (canOpen(opened.view)) afterSheet(() => send({ is: 'opened', ...opened }))
    }
    return {
      has: hasPanel,
      open: (view: PanelId, args?: object) => show({ view, args }),
      arrive: show,
      close: () => send({ is: 'closed' }),
      go: (tab) => send({ is: 'went', tab }),
    }
  }, [])
  usePanelHistory(state, does.close)
  usePanelLeave(state, send)
  return [state, does]
}

function usePanelHistory({ view, shown }: MainState, close: () => void): void {
  // The everyday shell's own sheets keep their steps. What lies over its tabs besides, or is asked by a site, has none.
  const isSiteAsking = useSiteQueue(isAsking)
  const withAll = useSettingsStore((settings) => settings.uiMode !== 'simple') || isSiteAsking
  const history = useRef<PanelHistory>(undefined)
  const onBack = useLatestCallback(() => (view === 'none' ? closeTopSurface() : close()))
  useEffect(() => {
    const keeper = keepPanelHistory({ mayClose: () => !isSheetBusy() && !closeUpperSurface(), onBack })
    history.current = keeper
    return keeper.stop
  }, [onBack])
  useEffect(() => {
    const follow = () => {
      const isCovered = shown === 'none' && (withAll ? isPageCovered() : isStepNeeded())
      const sheet = isCovered ? 'sheet' : undefined
      history.current?.follow(view === 'none' ? sheet : view)
    }
    follow()
    return onSurfaces(follow)
  }, [view, shown, withAll])
}

function usePanelLeave({ view, shown }: MainState, send: (event: MainEvent) => void): void {
  useLayoutEffect(() => (view === 'none' ? undefined : pushOpenPanel(view)), [view])
  useLayoutEffect(
    () => (view === 'none' && shown !== 'none' ? leavePanel(() => send({ is: 'left' })) : undefined),
    [view, shown, send],
  )
}
