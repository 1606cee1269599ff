import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { IconButton } from './IconButton.tsx'

/** The head of a panel or a sheet, always in sight: its title, a way back inside it, and the way out. */
export function PanelBar({
  title,
  mark,
  note,
  small = false,
  onClose,
  closeDisabled = false,
  onBack,
  backDisabled = false,
  children,
}: {
  title?: string | undefined
  /** A coin or a face: the panel is about one thing, and its name is smaller. */
  mark?: ReactNode
  note?: ReactNode
  /** A figure under the bar outranks the title. */
  small?: boolean
  onClose?: (() => void) | undefined
  /** While work runs that can't be left. */
  closeDisabled?: boolean
  onBack?: (() => void) | undefined
  /** While there is no way back: the arrow keeps its place. */
  backDisabled?: boolean
  /** Further round buttons, before "Close". */
  children?: ReactNode
}) {
  const t = useCommonT()
  return (
    <header className="z-bar z-bar--stays">
      <div className="z-bar__name">
        {onBack && <IconButton icon="back" label={t('act.back')} disabled={backDisabled} onClick={onBack} />}
        {mark}
        <div className="z-row__a">
          {title && <h1 className={mark ? 'z-name' : small || note ? 'z-head' : 'z-title'}>{title}</h1>}
          {note && <p className="z-sub">{note}</p>}
        </div>
      </div>
      <div className="z-bar__do">
        {children}
        {onClose && (
          <button className="z-chip" type="button" disabled={closeDisabled} onClick={onClose}>
            {t('act.close')}
          </button>
        )}
      </div>
    </header>
  )
}
