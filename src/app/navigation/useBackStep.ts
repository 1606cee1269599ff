import { useEffect, useRef } from 'react'

import { keepPanelHistory, type PanelHistory } from './panelHistory.ts'

/** Of a page within a tab, such as a post's thread: while it is `open`, a step back calls `onBack` and stays in the app. */
export function useBackStep(open: boolean, onBack: () => void): void {
  const latest = useRef(onBack)
  useEffect(() => {
    latest.current = onBack
  })
  const history = useRef<PanelHistory>(undefined)
  useEffect(() => {
    const kept = keepPanelHistory({
      mark: 'zelvarPage',
      mayClose: () => true,
      onBack: () => latest.current(),
    })
    history.current = kept
    return () => {
      kept.follow(undefined)
      kept.stop()
    }
  }, [])
  useEffect(() => history.current?.follow(open ? 'open' : undefined), [open])
}
