import type { ReactNode } from 'react'

import { Icon } from './Icon.tsx'

/** The chosen coin; a press opens the choice of another. `TokenSelect` in portfolio is this button with its sheet. */
export function CoinButton({
  mark,
  symbol,
  note,
  label,
  onClick,
  disabled,
  children,
}: {
  mark?: ReactNode
  symbol: string
  /** Its network. */
  note?: string | undefined
  /** What the coin is for, for screen readers: "You pay". */
  label?: string | undefined
  onClick: () => void
  disabled?: boolean | undefined
  /** A third line. */
  children?: ReactNode
}) {
  return (
    <button className="z-token" type="button" aria-haspopup="dialog" disabled={disabled} onClick={onClick}>
      {label && <span className="z-unseen">{label}: </span>}
      {mark && <span aria-hidden="true">{mark}</span>}
      <span className="z-row__a">
        <span className="z-name">{symbol}</span> {note && <span className="z-sub">{note}</span>} {children}
      </span>
      <Icon name="chevron" small />
    </button>
  )
}
