import { useSyncExternalStore } from 'react'

import { Button } from './Button.tsx'
import { Icon } from './Icon.tsx'
import { currentToasts, dropToast, TOAST_MARKS, toastListeners } from './toast.ts'

/** Shows what `toast` says, above every screen. Mounted once, at the root. */
export function Toaster() {
  const toasts = useSyncExternalStore(listen, currentToasts)
  // The region stays when it is empty: screen readers only announce what changes inside one they know.
  return (
    <div className="z-toasts" role="status" aria-live="polite">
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

function listen(change: () => void): () => void {
  toastListeners.add(change)
  return () => void toastListeners.delete(change)
}
