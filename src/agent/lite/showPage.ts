import '#app/ui/look.css'
import '#app/ui/talk/talk.css'
import './pages.css'

import { isNativeApp } from '#app/session/platform/nativeShell.ts'

/** Fills a page beside the wallet, and keeps it usable without a network. */
export function showPage(...children: Node[]): void {
  document.getElementById('root')?.replaceChildren(...children)
  const workers = (navigator as Partial<Navigator>).serviceWorker
  if (import.meta.env.PROD && !isNativeApp()) workers?.register('/sw.js').catch(() => undefined)
}
