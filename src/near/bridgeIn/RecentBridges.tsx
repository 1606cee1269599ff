import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { formatAmount, formatFineAmount } from '#lib/format/amount.ts'
import { formatUnixTime } from '#lib/format/time.ts'

import { bridgeStatusText } from './bridgeStatusText.ts'
import { type BridgeOrder, bridgeOrderKey } from './core/bridgeOrder.ts'
import { railLabel } from './railLabel.ts'
import { useBridgeInT } from './texts.ts'

const MOST_SHOWN = 10

export function RecentBridges({
  orders,
  onOpen,
}: {
  orders: readonly BridgeOrder[]
  onOpen: (order: BridgeOrder) => void
}) {
  const t = useBridgeInT()
  if (orders.length === 0) return null
  return (
    <Section title={t('bridgeIn.recent')}>
      <Rows>
        {orders.slice(0, MOST_SHOWN).map((order) => {
          const { text, tone } = bridgeStatusText(order)
          const { state = 'sending' } = order.fee ?? {}
          return (
            <Row
              key={bridgeOrderKey(order)}
              name={`${formatAmount(Number(order.amount), 6)} ${order.from} → ≈${formatFineAmount(Number(order.expected))} ${order.to}`}
              wholeNote
              note={
                <>
                  {[
                    railLabel(order.rail),
                    formatUnixTime(order.createdAt / 1000),
                    order.fee && t(`bridgeIn.fee.${state === 'sending' ? 'due' : state}`),
                  ]
                    .filter(Boolean)
                    .join(' · ')}
                  <br />
                  <span className={tone && `z-${tone}`}>{text}</span>
                </>
              }
              go
              onClick={() => onOpen(order)}
            />
          )
        })}
      </Rows>
    </Section>
  )
}
