import type { CSSProperties, ReactNode } from 'react'

export interface AmountLeadProps {
  /** Above the figure: "You receive". */
  label?: string
  mark: ReactNode
  /** Formatted, without its symbol: "1,250". */
  amount: string
  symbol: string
  /** Its worth and its network. */
  note?: ReactNode
}

/** What a review or a receipt starts with: how much of which coin. It shrinks, then wraps, and is never cut. */
export function AmountLead({ label, mark, amount, symbol, note }: AmountLeadProps) {
  const chars = Math.max(4, amount.length + (symbol.length + 1) * 0.6)
  return (
    <div className="z-lead">
      {label && <p className="z-lead__label">{label}</p>}
      {mark}
      <div className="z-lead__figure" style={{ '--chars': chars } as CSSProperties}>
        <p>
          {amount} <span className="z-lead__unit">{symbol}</span>
        </p>
        {note && <p className="z-text">{note}</p>}
      </div>
    </div>
  )
}
