import { useCallback, useEffect, useRef, useState } from 'react'

import { setSheetInFront } from '#app/navigation/sheetInFront.ts'
import { isSheetBusy } from '#app/session/useBusyClose.ts'
import { motionFactor } from '#app/ui/motion/motionFactor.ts'
import { playShatterBurst } from '#app/ui/motion/playShatterBurst.ts'
import { closeUpperSurface } from '#app/ui/useModalLock.ts'

import type { CloseSheet, OpenSheet, SimpleSheet } from './sheet.ts'

export interface SheetState {
  sheet: SimpleSheet | undefined
  /** The sheet is on its way out. */
  leaving: boolean
  openSheet: OpenSheet
  close: CloseSheet
}

const LEAVE_MS = 260

/**
 * At most one sheet, with one entry in the browser's history: going back closes it, or its later page. What `close` is given runs when sheet
 * and entry are gone, so that a panel opened by it keeps the entry it makes for itself.
 */
export function useSheet(): SheetState {
  const [shown, setShown] = useState<{ sheet: SimpleSheet; leaving: boolean }>()
  const going = useRef<Going>({ at: 'rest' })

  const openSheet = useCallback<OpenSheet>((sheet) => {
    if (going.current.at === 'leaving') clearTimeout(going.current.timer)
    going.current = { at: 'open' }
    setShown({ sheet, leaving: false })
  }, [])

  const leave = useCallback((then?: () => void) => {
    const ms = Math.round(LEAVE_MS * motionFactor())
    if (ms > 0) void playShatterBurst(document.querySelector('.z-sheet'), 0.8)
    setShown((now) => now && { ...now, leaving: true })
    const timer = setTimeout(() => {
      going.current = { at: 'rest' }
      setShown(undefined)
      if (then) setTimeout(then)
    }, ms)
    going.current = { at: 'leaving', timer }
  }, [])

  const close = useCallback(
    (then?: unknown) => {
      // A second tap would go back a second time, out of the wallet.
      if (going.current.at !== 'open') return
      const next = typeof then === 'function' ? (then as () => void) : undefined
      if (!hasEntry()) return leave(next)
      going.current = { at: 'stepping back', next }
      history.back()
    },
    [leave],
  )

  useEffect(() => {
    if (shown && !shown.leaving && !hasEntry()) history.pushState({ simpleSheet: shown.sheet.k }, '')
  }, [shown])

  const isOpen = shown !== undefined && !shown.leaving
  useEffect(() => {
    if (!isOpen) return undefined
    // A sheet that is at work stays open.
    setSheetInFront((then) => (isSheetBusy() ? then() : close(then)))
    return () => setSheetInFront(undefined)
  }, [isOpen, close])

  useEffect(() => {
    // A reload closes the sheet but keeps its entry, which nothing would close any more.
    if (hasEntry()) history.replaceState(null, '')
    const moved = ({ state }: PopStateEvent) => {
      const now = going.current
      if (now.at === 'stepping back') leave(now.next)
      // What lies over the sheet may have an entry of its own, and have put it back by now.
      if (now.at !== 'open' || hasEntry(state)) return
      // One that is at work stays, and a later page leads to the one before it. Drawn anew, the sheet gets its entry back.
      if (isSheetBusy() || closeUpperSurface()) setShown((sheet) => sheet && { ...sheet })
      else leave()
    }
    window.addEventListener('popstate', moved)
    return () => {
      window.removeEventListener('popstate', moved)
      if (going.current.at === 'leaving') clearTimeout(going.current.timer)
    }
  }, [leave])

  return { sheet: shown?.sheet, leaving: shown?.leaving ?? false, openSheet, close }
}

type Going =
  | { at: 'rest' | 'open' }
  | { at: 'stepping back'; next: (() => void) | undefined }
  | { at: 'leaving'; timer: ReturnType<typeof setTimeout> }

function hasEntry(state: unknown = history.state): boolean {
  return typeof state === 'object' && state !== null && 'simpleSheet' in state
}
