import { formatChange } from '#lib/format/percent.ts'

import { Money } from './Money.tsx'

interface ChangeProps {
  percent: number | null | undefined
  decimals?: number
  /** The time that it covers, where no words beside it say so. */
  over?: '24h'
}

/** How a price moved, in percent: ▲ 2.4%. Nothing as long as that isn't known. */
export function Change({ percent, decimals, over }: ChangeProps) {
  const text = formatChange(percent, decimals)
  if (text === '') return text
  // A change that rounds to zero gets neither arrow nor color.
  const isZero = !/[1-9]/.test(text)
  return (
    <>
      <Money tone={isZero ? undefined : text.startsWith('▼') ? 'bad' : 'good'}>
        {isZero ? text.slice(2) : text}
      </Money>
      {over && <span className="z-period"> {over}</span>}
    </>
  )
}
