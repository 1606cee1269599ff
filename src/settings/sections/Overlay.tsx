import { type ReactNode } from 'react'
import { createPortal } from 'react-dom'

import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'

/** A panel that opens over the settings. At the end of the page, or the sheet that they may stand in would cut it off. */
export function Overlay({ label, children }: { label: string; children: ReactNode }) {
  return createPortal(
    <div className="z-settings-over">
      <PanelErrorBoundary label={label}>{children}</PanelErrorBoundary>
    </div>,
    document.body,
  )
}
