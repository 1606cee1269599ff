import { useContext } from 'react'

import { ComingTitle } from './ComingTitle.ts'
import { GhostRows } from './GhostRows.tsx'
import { Panel } from './Panel.tsx'
import { PanelBar } from './PanelBar.tsx'

/** Stands in for a panel whose code is still loading, in the width that it will have: that of `two` columns, or all. */
export function ComingPanel({ width, onClose }: { width?: 'two' | 'wide' | undefined; onClose: () => void }) {
  const title = useContext(ComingTitle)
  return (
    <Panel
      className={`z-coming ${width === 'two' ? 'z-panel--two' : ''}`}
      wide={width === 'wide'}
      {...(title && { label: title })}
      onClose={onClose}
    >
      <PanelBar title={title} onClose={onClose} />
      <GhostRows />
    </Panel>
  )
}
