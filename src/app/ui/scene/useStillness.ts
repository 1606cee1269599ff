import { type RefObject, useEffect } from 'react'

const STILL_AFTER_MS = 30_000
const TOUCHES = ['pointerdown', 'pointermove', 'touchmove', 'keydown', 'wheel'] as const

/**
 * Marks a layer of the skin with `data-still` half a minute after the person last touched the page, until they do again.
 * What drifts then stops: it would keep the graphics chip awake as long as the page is open.
 */
export function useStillness(layer: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let touchedAt = 0
    const rest = () => {
      const leftMs = touchedAt + STILL_AFTER_MS - Date.now()
      if (leftMs > 0) {
        timer = setTimeout(rest, leftMs)
        return
      }
      timer = undefined
      layer.current?.setAttribute('data-still', '')
    }
    const touched = () => {
      touchedAt = Date.now()
      if (timer !== undefined) return
      layer.current?.removeAttribute('data-still')
      timer = setTimeout(rest, STILL_AFTER_MS)
    }
    touched()
    for (const touch of TOUCHES) window.addEventListener(touch, touched, { passive: true, capture: true })
    return () => {
      clearTimeout(timer)
      for (const touch of TOUCHES) window.removeEventListener(touch, touched, { capture: true })
    }
  }, [layer])
}
