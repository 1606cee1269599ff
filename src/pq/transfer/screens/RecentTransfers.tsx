import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { statusLine } from '#intents/statusLine.ts'
import { useIntentsT } from '#intents/texts.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { PQ_TRANSFER_CHAIN_NAMES } from '#pq/transfer/core/pqTransferChains.ts'
import { asOrder, type PqTransferRecord } from '#pq/transfer/core/pqTransferRecord.ts'
import { useTransferT } from '#pq/transfer/texts.ts'

const MOST_SHOWN = 8

export function RecentTransfers({
  records,
  onOpen,
}: {
  records: readonly PqTransferRecord[]
  onOpen: ((record: PqTransferRecord) => void) | undefined
}) {
  const t = useTransferT()
  const intentsT = useIntentsT()
  if (records.length === 0) return null
  return (
    <Section title={t('recent')}>
      <Rows>
        {records.slice(0, MOST_SHOWN).map((record) => {
          const { text, tone } = statusLine(asOrder(record), intentsT)
          const { depositAddress, amount, fromSymbol, toSymbol, from, toChain } = record
          return (
            <Row
              key={depositAddress}
              name={`${formatAmount(Number(amount), 6)} ${fromSymbol} → ${toSymbol}`}
              wholeNote
              note={
                <>
                  {PQ_TRANSFER_CHAIN_NAMES[from]} → {toChain}
                  <br />
                  <span className={tone && `z-${tone}`}>{text}</span>
                </>
              }
              {...(onOpen && { go: true, onClick: () => onOpen(record) })}
            />
          )
        })}
      </Rows>
    </Section>
  )
}
