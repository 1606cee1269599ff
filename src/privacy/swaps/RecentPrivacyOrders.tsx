import { useQuery } from '@tanstack/react-query'

import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { keyring } from '#keyring/client/keyring.ts'
import { formatUnixTime } from '#lib/format/time.ts'

import { orderStatusText } from './orderStatusText.ts'
import type { PrivacyOrderRecord } from './privateSwapOrders.ts'
import { usePrivacySwapT } from './texts.ts'
import { readRecipients } from './transferRecipients.ts'

export function RecentPrivacyOrders({ orders }: { orders: readonly PrivacyOrderRecord[] }) {
  const t = usePrivacySwapT()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const { data: recipients } = useQuery({
    queryKey: ['transfer-recipients', orders[0]?.orderId],
    queryFn: () => readRecipients(keyring, accounts),
    gcTime: 0,
  })
  if (orders.length === 0) return null
  return (
    <Section title={t('pv.recent')}>
      <Rows>
        {orders.map((order) => {
          const { statusUrl } = order
          const dest = recipients?.get(order.orderId)
          const { text, tone } = orderStatusText(order, t)
          return (
            <Row
              key={order.orderId}
              name={`${order.spend} → ${order.outputCode}`}
              wholeNote
              note={
                <>
                  {dest && `${t('pv.toDestLower', { dest })} · `}
                  {formatUnixTime(order.createdAt / 1000)}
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
