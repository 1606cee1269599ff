import { Empty } from '#app/ui/Empty.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { formatUnixTime } from '#lib/format/time.ts'
import { type PqbtcPublicNetwork, pqbtcExplorerTx } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import type { PqbtcHistoryRow, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'

import { usePqbtcT } from './texts.ts'
import { btcText, levelBadge } from './vaultWords.ts'

export function HistoryTab({ view, network }: { view: PqbtcVaultView; network: PqbtcPublicNetwork }) {
  const t = usePqbtcT()
  if (view.history.length === 0) return <Empty title={t('hist.empty')} />
  const under = ({ confirmed, time, fee }: PqbtcHistoryRow) =>
    [
      fee !== undefined && t('hist.fee', { sats: fee.toLocaleString('en-US') }),
      confirmed ? time !== undefined && formatUnixTime(time) : t('hist.pending'),
    ]
      .filter(Boolean)
      .join(' · ')
  return (
    <Rows label={t('tab.history')}>
      {view.history.map((row) => (
        <Row
          key={`${row.txid} ${row.kind} ${row.level} ${row.index}`}
          icon={row.kind === 'deposit' ? 'request' : 'send'}
          name={t(`hist.${row.kind}`)}
          note={
            <>
              {levelBadge(row.level)}{' '}
              <ReceiptLink hash={row.txid} href={pqbtcExplorerTx(network, row.txid)} />
            </>
          }
          value={`${row.kind === 'deposit' ? '+' : '−'}${btcText(row.amount)}`}
          under={under(row)}
        />
      ))}
    </Rows>
  )
}
