import './look.css'

import { inNativeShell } from '#app/session/platform/nativeShell.ts'

/** Fills a page without React, and keeps it usable without a network. */
export function showPage(...children: (Node | string)[]): void {
  document.getElementById('root')?.replaceChildren(...children)
  const workers = (navigator as Partial<Navigator>).serviceWorker
  if (import.meta.env.PROD && !inNativeShell()) workers?.register('/sw.js').catch(() => undefined)
}
