import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { IconButton } from './IconButton.tsx'

/** The head of a panel: its title, a way back inside it, and the way out. */
export function PanelBar({
  title,
  mark,
  note,
  onClose,
  onBack,
  children,
}: {
  title?: string | undefined
  /** A coin or a face: the panel is about one thing, and its name is smaller. */
  mark?: ReactNode
  note?: ReactNode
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
        {mark}
        <div className="z-row__a">
          {title && <h1 className={mark ? 'z-name' : 'z-title'}>{title}</h1>}
          {note && <p className="z-sub">{note}</p>}
        </div>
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
