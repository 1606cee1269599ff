import { useEffect, useRef, type ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { Button } from './Button.tsx'

/** A list beside the item that is open. Where there is room for only one, the item takes the list's place. */
export function ListDetail({
  list,
  detail,
  placeholder,
  onBack,
}: {
  list: ReactNode
  /** Nothing while no item is open. */
  detail: ReactNode
  /** Beside the list while no item is open. */
  placeholder?: ReactNode
  onBack: () => void
}) {
  const common = useCommonT()
  const open = Boolean(detail)
  const listSide = useRef<HTMLDivElement>(null)
  const detailSide = useRef<HTMLDivElement>(null)
  const opener = useRef<HTMLElement>(undefined)
  // The side that had the focus is hidden now: the keyboard follows to the other.
  useEffect(() => {
    if (!open) opener.current?.focus()
    else if (listSide.current?.checkVisibility?.() === false) detailSide.current?.focus()
  }, [open])
  return (
    <div className="z-beside-room">
      <div className="z-beside" data-open={open || undefined}>
        <div ref={listSide} onFocus={(event) => (opener.current = event.target)}>
          {list}
        </div>
        <div ref={detailSide} tabIndex={-1}>
          {open && (
            <Button intent="plain" icon="back" className="z-beside__back" onClick={onBack}>
              {common('act.back')}
            </Button>
          )}
          {open ? detail : placeholder}
        </div>
      </div>
    </div>
  )
}
