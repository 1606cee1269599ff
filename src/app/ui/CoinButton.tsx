import type { ReactNode } from 'react'

import { Icon } from './Icon.tsx'

/** The coin at the end of an amount field; a press opens the choice of another. */
export function CoinButton({
  mark,
  symbol,
  label,
  onClick,
}: {
  mark: ReactNode
  symbol: string
  /** What a press does, for screen readers: "Choose another coin". */
  label: string
  onClick: () => void
}) {
  return (
    <button className="z-coin-button" type="button" aria-label={`${symbol}, ${label}`} onClick={onClick}>
      {mark}
      <b>{symbol}</b>
      <Icon name="chevron" small />
    </button>
  )
}
