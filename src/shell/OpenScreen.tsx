import { Suspense, useEffect } from 'react'

import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'

import type { MainState } from './mainState.ts'
import { PANELS, type PanelContext } from './panels.tsx'

const FIELDS = 'textarea, input:not([type=checkbox], [type=radio])'

/** Whatever covers the shell now. It begins afresh each time it is opened, and for each account. */
export function OpenScreen({ main, context }: { main: MainState; context: PanelContext }) {
  useEffect(keepWhatIsWritten, [])
  const line = PANELS.find(({ id }) => id === main.shown)
  if (!line) return null
  return (
    // Who presses a key while it leaves means what is under it.
    <div inert={main.view === 'none'}>
      <PanelErrorBoundary
        key={`${main.opening} ${context.account.id}`}
        label="This panel"
        onBack={context.close}
      >
        <Suspense fallback={<ComingPanel onClose={context.close} />}>{line.draw(context)}</Suspense>
      </PanelErrorBoundary>
    </div>
  )
}

function ComingPanel({ onClose }: { onClose: () => void }) {
  return (
    <Panel className="z-coming" onClose={onClose}>
      <PanelBar onClose={onClose} />
      <GhostRows />
    </Panel>
  )
}

/** From a field with something in it Escape only leaves the field: half a form would be lost to a slip. */
function keepWhatIsWritten(): () => void {
  const press = (event: KeyboardEvent) => {
    const field = event.target
    if (event.key !== 'Escape' || !(field instanceof Element) || !field.matches(FIELDS)) return
    const written = (field as HTMLInputElement).value !== ''
    const surface = field.closest('.panel, .modal-scrim')
    if (!written || !surface?.matches('.panel')) return
    event.preventDefault()
    field.closest<HTMLElement>('[role=dialog]')?.focus({ preventScroll: true })
  }
  window.addEventListener('keydown', press, { capture: true })
  return () => window.removeEventListener('keydown', press, { capture: true })
}
