import { useCallback, useEffect, useLayoutEffect, useRef } from 'react'

import { holdModal } from './modalHolds.ts'

let busySheets = 0

/** Whether a sheet is at work: the back gesture leaves its panel open meanwhile. */
export const isSheetBusy = (): boolean => busySheets > 0

/** Keeps a sheet from closing while `busy`. Give the returned function to the sheet instead of `onClose`. */
export function useBusyClose(onClose: () => void, busy: boolean): () => void {
  const latest = useRef({ onClose, busy })
  useLayoutEffect(() => {
    latest.current = { onClose, busy }
  })
  useEffect(() => {
    if (!busy) return undefined
    const release = holdModal()
    busySheets++
    return () => {
      busySheets--
      release()
    }
  }, [busy])
  return useCallback(() => {
    if (!latest.current.busy) latest.current.onClose()
  }, [])
}
