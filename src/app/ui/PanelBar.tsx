import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { IconButton } from './IconButton.tsx'

/** The head of a panel: its title, a way back inside it, and the way out. */
export function PanelBar({
  title,
  onClose,
  onBack,
  children,
}: {
  title?: string | undefined
  onClose?: (() => void) | undefined
  onBack?: (() => void) | undefined
  /** Further round buttons, before "Close". */
  children?: ReactNode
}) {
  const t = useCommonT()
  return (
    <header className="z-bar">
      <div className="z-bar__name">
        {onBack && <IconButton icon="back" label={t('act.back')} onClick={onBack} />}
        {title && <h1 className="z-title">{title}</h1>}
      </div>
      <div className="z-bar__do">
        {children}
        {onClose && (
          <button className="z-chip" type="button" onClick={onClose}>
            {t('act.close')}
          </button>
        )}
      </div>
    </header>
  )
}
