import { formatChange } from '#lib/format/percent.ts'

import { Signed } from './Signed.tsx'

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
  return (
    <>
      <Signed>{text}</Signed>
      {over && <span className="z-period"> {over}</span>}
    </>
  )
}
