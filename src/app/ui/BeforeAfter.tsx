import { Icon } from './Icon.tsx'
import { usePartsT } from './partTexts.ts'

/** A figure that is about to change, as the value of a fact: 2.14 → 1.45. Without `after` only the present one. */
export function BeforeAfter({
  before,
  after,
  tone,
}: {
  before: string
  after?: string | undefined
  tone?: 'good' | 'wait' | 'bad' | undefined
}) {
  const t = usePartsT()
  if (after === undefined || after === before) return <span className="z-money">{before}</span>
  return (
    <span className="z-shift" data-tone={tone} role="img" aria-label={t('shift', { before, after })}>
      <span>{before}</span>
      <Icon name="arrow" />
      <b>{after}</b>
    </span>
  )
}
