import './orders.css'

import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'

/** An open order, a closed one or a fill, inside `Rows`. A `<b>` in `name` wears the side's colour. */
export function OrderRow({
  isBuy,
  name,
  price,
  note,
  time,
  cancel,
}: {
  isBuy?: boolean
  name: ReactNode
  price?: string
  note: ReactNode
  time?: string
  cancel?: { onClick: () => void; disabled: boolean; text?: string }
}) {
  const common = useCommonT()
  return (
    <div className="z-order" data-tone={isBuy === undefined ? undefined : isBuy ? 'good' : 'bad'}>
      <div>
        <p>
          <span>{name}</span> <span>{price}</span>
        </p>
        <p className="z-note">
          <span>{note}</span> <span>{time}</span>
        </p>
      </div>
      {cancel && (
        <Button intent="plain" disabled={cancel.disabled} onClick={cancel.onClick}>
          {cancel.text ?? common('act.cancel')}
        </Button>
      )}
    </div>
  )
}
