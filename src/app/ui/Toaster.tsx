import { useLayoutEffect, useRef, useSyncExternalStore } from 'react'

import { Button } from './Button.tsx'
import { Icon } from './Icon.tsx'
import { currentToasts, dropToast, TOAST_MARKS, toastListeners } from './toast.ts'

const LOOK_AGAIN_MS = 150
/** Below them, as in `surfaces.css`. */
const GAP = 12

/** Shows what `toast` says. Mounted once, at the root. */
export function Toaster() {
  const toasts = useSyncExternalStore(listen, currentToasts)
  const region = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const place = ({ style, offsetHeight }: HTMLElement) =>
      style.setProperty('--z-toast-foot', `${takenBelow(offsetHeight)}px`)
    const look = () => region.current && place(region.current)
    look()
    // A screen may open under them, and its buttons come later than itself.
    const timer = toasts.length > 0 && setInterval(look, LOOK_AGAIN_MS)
    return () => clearInterval(timer || undefined)
  }, [toasts])
  // The region stays when it is empty: screen readers only announce what changes inside one they know.
  return (
    <div ref={region} className="z-toasts" role="status" aria-live="polite">
      {toasts.map(({ id, text, kind, act }) => {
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
          </div>
        )
      })}
    </div>
  )
}

/** How much of the window the keyboard takes at its foot, or a sheet, or the buttons of the screen on top. */
function takenBelow(needed: number): number {
  const { offsetTop = 0, height = innerHeight } = window.visualViewport ?? {}
  const end = offsetTop + height
  const surface = [...document.querySelectorAll<HTMLElement>('.z-panel, .z-sheet')].at(-1)
  const sheetTop = surface?.matches('.z-sheet') ? end - surface.offsetHeight : 0
  const feet = (surface ?? document).querySelectorAll('.z-end')
  const footTop = [...feet].at(-1)?.getBoundingClientRect().top ?? end
  // What the screen is for, such as "Copy address", can stand right above its other ways on.
  const main = [...(surface ?? document).querySelectorAll('.z-btn--primary')].at(-1)?.getBoundingClientRect()
  const hidesMain = main && main.top < footTop && main.bottom > footTop - needed - GAP
  // Above a sheet is only the dimmed page. Buttons that fill half of a screen leave no room above them.
  const top = sheetTop > needed + 2 * GAP ? sheetTop : footTop > end / 2 && !hidesMain ? footTop : end
  return innerHeight - Math.min(top, end)
}

function listen(change: () => void): () => void {
  toastListeners.add(change)
  return () => void toastListeners.delete(change)
}
