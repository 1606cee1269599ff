import { useLayoutEffect, useRef, useSyncExternalStore } from 'react'

import { Button } from './Button.tsx'
import { Icon } from './Icon.tsx'
import { currentToasts, dropToast, TOAST_MARKS, toastListeners } from './toast.ts'

/** Shows what `toast` says, above every screen. Mounted once, at the root. */
export function Toaster() {
  const toasts = useSyncExternalStore(listen, currentToasts)
  const region = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => region.current?.style.setProperty('--z-toast-foot', `${takenBelow()}px`), [toasts])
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

/** How much of the window the keyboard or the buttons of the screen on top take at its foot. */
function takenBelow(): number {
  const { offsetTop = 0, height = innerHeight } = window.visualViewport ?? {}
  const end = offsetTop + height
  const surface = [...document.querySelectorAll('.z-panel, .z-sheet')].at(-1)
  const feet = (surface ?? document).querySelectorAll('.z-end')
  const top = [...feet].at(-1)?.getBoundingClientRect().top ?? end
  // Buttons that fill half of a screen leave no room above them.
  return innerHeight - (top > end / 2 && top < end ? top : end)
}

function listen(change: () => void): () => void {
  toastListeners.add(change)
  return () => void toastListeners.delete(change)
}
