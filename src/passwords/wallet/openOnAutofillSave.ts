import type { Panels } from '#app/navigation/usePanels.ts'
import { whenNoModal } from '#app/session/modalHolds.ts'
import { onAutofillSaveEvent } from '#app/session/platform/kovraAutofill.ts'

/** Opens Kovra when Android has captured a login. */
export function openOnAutofillSave({ panels }: { panels: Pick<Panels, 'open'> }): () => void {
  let running = true
  const open = async () => {
    // An open Kovra takes the login itself, and would lose it by starting afresh.
    if (isKovraOpen()) return
    await whenNoModal()
    if (running && !isKovraOpen()) panels.open('passwords')
  }
  const stop = onAutofillSaveEvent(() => void open())
  return () => {
    running = false
    stop()
  }
}

const isKovraOpen = () => document.documentElement.dataset['panelOpen'] === 'passwords'
