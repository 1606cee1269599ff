import { agoText } from '#app/i18n/agoText.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import type { IconName } from '#app/ui/icons.ts'
import { shortAddress } from '#lib/format/address.ts'
import { englishNumber } from '#lib/format/englishNumber.ts'
import { formatFineAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'

import type { ActivityKind, ActivityRow, ActivityStatus } from './activityRow.ts'
import { useActivityT } from './texts.ts'

export const ACTIVITY_ICONS: Readonly<Record<ActivityKind, IconName>> = {
  sent: 'send',
  received: 'request',
  swap: 'trade',
  other: 'file',
}
export const ACTIVITY_SIGNS: Readonly<Record<ActivityKind, string>> = {
  sent: '−',
  received: '+',
  swap: '',
  other: '',
}
const TONES: Partial<Record<ActivityStatus, 'bad' | 'wait'>> = {
  failed: 'bad',
  cancelled: 'bad',
  pending: 'wait',
  replaced: 'wait',
  offline: 'wait',
}

/** `name` is who is on the other side. */
export function ActivityListRow({
  row,
  name,
  isLookalike,
  onOpen,
}: {
  row: ActivityRow
  name: string | undefined
  isLookalike: boolean
  onOpen: () => void
}) {
  const t = useActivityT()
  const { kind, status, chainName, timestamp, also, usdAtTime } = row
  const tone = TONES[status]
  const cameBack = status === 'confirmed' && row.became !== 'arrived' && row.became
  return (
    <Row
      icon={ACTIVITY_ICONS[kind]}
      name={<Headline row={row} name={name} />}
      note={
        <>
          {tone && <Tag tone={tone}>{t(`activity.status.${status}`)}</Tag>}
          {cameBack && <Tag tone="wait">{t(`activity.became.${cameBack}`)}</Tag>}
          {row.isVaults && <Tag>{t('activity.vault')}</Tag>}
          {isLookalike && <Tag tone="bad">{t('activity.lookalike')}</Tag>} {chainName} ·{' '}
          {timestamp === 0 ? t('activity.timeUnknown') : agoText(timestamp)}
        </>
      }
      value={<Amount row={row} />}
      under={
        also ? <Amount row={{ ...row, ...also }} /> : usdAtTime === null ? undefined : formatUsd(usdAtTime)
      }
      running={status === 'pending'}
      onClick={onOpen}
    />
  )
}

function Headline({ row, name }: { row: ActivityRow; name: string | undefined }) {
  const t = useActivityT()
  const { kind, title, counterparty } = row
  const what = title || t(`activity.kind.${kind}`)
  const who = name ?? shortAddress(counterparty)
  if (!who) return what
  const text = t(kind === 'received' ? 'activity.row.from' : 'activity.row.to', { what, name: who })
  return renderRichText(text, {
    who: (inner) => <span className={name ? 'z-who' : 'z-mono'}>{inner}</span>,
  })
}

function Amount({ row: { amountUi, symbol, kind, status } }: { row: ActivityRow }) {
  if (amountUi === null) return null
  const text = `${ACTIVITY_SIGNS[kind]}${formatActivityAmount(amountUi)} ${[...symbol].slice(0, 10).join('')}`
  if (status === 'failed' || status === 'cancelled') return <s>{text}</s>
  return kind === 'received' ? <Money tone="good">{text}</Money> : text
}

export function formatActivityAmount(amount: number): string {
  return amount >= 1e9
    ? englishNumber(amount, { notation: 'compact', maximumFractionDigits: 2 })
    : formatFineAmount(amount)
}
