import { GhostRows } from './GhostRows.tsx'
import { Panel } from './Panel.tsx'
import { PanelBar } from './PanelBar.tsx'

/** Stands in for a panel whose code is still loading. */
export function ComingPanel({ onClose }: { onClose: () => void }) {
  return (
    <Panel className="z-coming" onClose={onClose}>
      <PanelBar onClose={onClose} />
      <GhostRows />
    </Panel>
  )
}
