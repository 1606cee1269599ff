import type { Panels } from '#app/navigation/usePanels.ts'
import { whenNoModal } from '#app/session/modalHolds.ts'
import { onAutofillSaveEvent } from '#app/session/platform/kovraAutofill.ts'

/** Opens Kovra when Android has captured a login. */
export function openOnAutofillSave({ panels }: { panels: Pick<Panels, 'open'> }): () => void {
  let running = true
  const open = async () => {
    await whenNoModal()
    // An open Kovra has taken the login already, and would lose it by starting afresh.
    if (running && document.documentElement.dataset['panelOpen'] !== 'passwords') panels.open('passwords')
  }
  const stop = onAutofillSaveEvent(() => void open())
  return () => {
    running = false
    stop()
  }
}
