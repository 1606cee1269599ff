import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { formatUnixTime } from '#lib/format/time.ts'

import { orderStatusText } from './orderStatusText.ts'
import type { PrivacyOrderRecord } from './privateSwapOrders.ts'
import { usePrivacySwapT } from './texts.ts'

export function RecentPrivacyOrders({ orders }: { orders: readonly PrivacyOrderRecord[] }) {
  const t = usePrivacySwapT()
  if (orders.length === 0) return null
  return (
    <Section title={t('pv.recent')}>
      <Rows>
        {orders.map((order) => {
          const { statusUrl } = order
          const { text, tone } = orderStatusText(order, t)
          return (
            <Row
              key={order.orderId}
              name={`${order.spend} → ${order.outputCode}`}
              wholeNote
              note={
                <>
                  {t('pv.toDestLower', { dest: order.destLabel })} · {formatUnixTime(order.createdAt / 1000)}
                  <br />
                  <span className={tone && `z-${tone}`}>{text}</span>
                </>
              }
              {...(statusUrl && {
                go: true,
                onClick: () => void window.open(statusUrl, '_blank', 'noopener,noreferrer'),
              })}
            />
          )
        })}
      </Rows>
    </Section>
  )
}
