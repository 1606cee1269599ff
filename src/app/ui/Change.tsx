import { formatChange } from '#lib/format/percent.ts'

import { Money } from './Money.tsx'

/** How a price moved, in percent: ▲ 2.4%. Nothing as long as that isn't known. */
export function Change({ percent, decimals }: { percent: number | null | undefined; decimals?: number }) {
  const text = formatChange(percent, decimals)
  // A change that rounds to zero gets neither arrow nor color.
  if (text !== '' && !/[1-9]/.test(text)) return <Money>{text.slice(2)}</Money>
  return text && <Money tone={text.startsWith('▼') ? 'bad' : 'good'}>{text}</Money>
}
