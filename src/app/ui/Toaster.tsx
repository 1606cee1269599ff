import { useLayoutEffect, useRef, useSyncExternalStore } from 'react'

import { Button } from './Button.tsx'
import { Icon } from './Icon.tsx'
import { IconButton } from './IconButton.tsx'
import { useUiT } from './texts.ts'
import { currentToasts, dropToast, TOAST_MARKS, toastListeners } from './toast.ts'

const LOOK_AGAIN_MS = 150
/** Below them, as in `surfaces.css`. */
const GAP = 12
/** Buttons, tabs, and wherever somebody writes. */
const AT_FOOT = '.z-end > *, .z-write, [data-at-foot], :is(.z-input, .z-amount, .z-compose):focus-within'

/** Shows what `toast` says. Mounted once, at the root. */
export function Toaster() {
  const t = useUiT()
  const toasts = useSyncExternalStore(listen, currentToasts)
  const region = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const look = () => region.current?.style.setProperty('--z-toast-foot', `${takenBelow(region.current)}px`)
    look()
    // A screen may open under them, and its buttons come later than itself.
    const timer = toasts.length > 0 && setInterval(look, LOOK_AGAIN_MS)
    return () => clearInterval(timer || undefined)
  }, [toasts])
  // The region stays when it is empty: screen readers only announce what changes inside one they know.
  return (
    <div
      ref={region}
      className="z-toasts"
      role="status"
      aria-live="polite"
      // Who writes goes on writing, and a phone keeps its keyboard.
      onMouseDown={(event) => event.preventDefault()}
    >
      {toasts.map(({ id, text, kind, act, lingers }) => {
        const mark = TOAST_MARKS[kind]
        return (
          <div key={id} className={`z-toast z-toast--${kind}`}>
            {mark && <Icon name={mark} />}
            <span>{text}</span>
            {act && (
              <Button
                intent="ghost"
                onClick={() => {
                  dropToast(id)
                  act.run()
                }}
              >
                {act.label}
              </Button>
            )}
            {lingers && <IconButton icon="close" label={t('ui.hideToast')} onClick={() => dropToast(id)} />}
          </div>
        )
      })}
    </div>
  )
}

/** How much of the window's foot the keyboard takes, a sheet, or what the screen on top has there. */
function takenBelow(region: HTMLElement): number {
  const { offsetTop = 0, height = innerHeight } = window.visualViewport ?? {}
  const end = offsetTop + height
  const needed = region.offsetHeight + GAP
  const surface = [...document.querySelectorAll<HTMLElement>('.z-panel, .z-sheet')].at(-1)
  // On a large screen it stands in the middle.
  const isAtFoot = surface?.matches('.z-sheet') && surface.getBoundingClientRect().bottom >= end - 1
  const sheetTop = surface && isAtFoot ? end - surface.offsetHeight : 0
  // Above a sheet is only the dimmed page.
  if (sheetTop > needed + GAP) return innerHeight - sheetTop

  const { left, right } = region.getBoundingClientRect()
  const placesOf = (what: string) =>
    [...(surface ?? document).querySelectorAll(what)]
      .map((one) => one.getBoundingClientRect())
      .filter((one) => one.left < right && one.right > left)
  let top = end - (parseFloat(getComputedStyle(region).getPropertyValue('--nav-h')) || 0)
  const isUnder = (one: DOMRect) => one.top < top && one.bottom > top - needed
  for (const one of placesOf(AT_FOOT).toSorted((a, b) => b.top - a.top)) if (isUnder(one)) top = one.top
  // What the screen is for, such as "Copy address", can stand right above its other ways on.
  const main = placesOf('.z-btn--primary').at(-1)
  // Buttons that fill half of a screen leave no room above them.
  return innerHeight - (top < end / 2 || (main && isUnder(main)) ? end : top)
}

function listen(change: () => void): () => void {
  toastListeners.add(change)
  return () => void toastListeners.delete(change)
}
