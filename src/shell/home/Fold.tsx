import { type ReactNode, useState } from 'react'

import { Chevron } from '#app/ui/Chevron.tsx'
import { appKeys } from '#config/storageKeys/app.ts'

import { useHomeT } from './texts.ts'

export function Fold({
  title,
  note,
  open,
  onToggle,
  children,
}: {
  title: string
  note: string
  open: boolean
  onToggle: () => void
  children: ReactNode
}) {
  return (
    <div className="z-group">
      <button
        className="z-pane z-row z-row--fold"
        type="button"
        data-more-toggle
        aria-expanded={open}
        onClick={onToggle}
      >
        <span />
        <span className="z-row__a">
          <span className="z-name">{title}</span>
          <span className="z-sub">{note}</span>
        </span>
        <Chevron open={open} />
      </button>
      {open && <div className="z-column">{children}</div>}
    </div>
  )
}

/** Everything but the balance, for who wants to see little. It stays as it was left while the tab lives. */
export function MoreFold({ children }: { children: ReactNode }) {
  const t = useHomeT()
  const [open, setOpen] = useState(wasOpen)
  const toggle = () => {
    setOpen(!open)
    try {
      sessionStorage.setItem(appKeys.focusMore, open ? '0' : '1')
    } catch {
      // It only begins closed next time.
    }
  }
  return (
    <Fold title={t('more.title')} note={t('more.sub')} open={open} onToggle={toggle}>
      {children}
    </Fold>
  )
}

function wasOpen(): boolean {
  try {
    return sessionStorage.getItem(appKeys.focusMore) === '1'
  } catch {
    return false
  }
}
