import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { type IntentsOrder, orderId } from '#intents/core/intentsOrder.ts'
import { statusLine } from '#intents/statusLine.ts'
import { useIntentsT } from '#intents/texts.ts'
import { formatAmount, formatFineAmount } from '#lib/format/amount.ts'
import { formatUnixTime } from '#lib/format/time.ts'

import type { Source } from './readIntentsForm.ts'
import { useNearIntentsT } from './texts.ts'

const MOST_SHOWN = 10

export function RecentOrders({
  orders,
  sources,
  onOpen,
}: {
  orders: readonly IntentsOrder[]
  sources: readonly Source[]
  onOpen: ((order: IntentsOrder, source: Source | undefined) => void) | undefined
}) {
  const t = useNearIntentsT()
  const intentsT = useIntentsT()
  if (orders.length === 0) return null
  return (
    <Section title={t('recent.title')}>
      <Rows>
        {orders.slice(0, MOST_SHOWN).map((order) => {
          const source = sources.find((one) => isSourceOf(order, one))
          const { text, tone } = statusLine(order, intentsT)
          const facts = [
            order.toChain,
            order.confidential && t('recent.confidential'),
            formatUnixTime(order.createdAt / 1000),
          ]
          return (
            <Row
              key={orderId(order)}
              name={`${formatAmount(Number(order.amount), 6)} ${order.from} → ≈${formatFineAmount(Number(order.expected))} ${order.to}`}
              wholeNote
              note={
                <>
                  {facts.filter(Boolean).join(' · ')}
                  <br />
                  <span className={tone && `z-${tone}`}>{text}</span>
                </>
              }
              {...(onOpen && { go: true, onClick: () => onOpen(order, source) })}
            />
          )
        })}
      </Rows>
    </Section>
  )
}

function isSourceOf({ originAsset, from, fromChain }: IntentsOrder, { token }: Source): boolean {
  return originAsset ? token.id === originAsset : token.symbol === from && token.chainName === fromChain
}
