import { useState } from 'react'

import { Empty } from '#app/ui/Empty.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { UnfoldRow } from '#app/ui/trade/UnfoldRow.tsx'
import { formatUnixTime } from '#lib/format/time.ts'
import { type PqbtcPublicNetwork, pqbtcExplorerTx } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import type { PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'

import { usePqbtcT } from './texts.ts'
import { btcText, levelBadge } from './vaultWords.ts'

export function HistoryTab({ view, network }: { view: PqbtcVaultView; network: PqbtcPublicNetwork }) {
  const t = usePqbtcT()
  const [open, setOpen] = useState<number>()
  if (view.history.length === 0) return <Empty title={t('hist.empty')} />
  return (
    <Rows label={t('tab.history')}>
      {view.history.map(({ txid, kind, level, amount, fee, confirmed, time }, at) => (
        <UnfoldRow
          key={at}
          icon={kind === 'deposit' ? 'request' : 'send'}
          name={t(`hist.${kind}`)}
          note={confirmed ? time !== undefined && formatUnixTime(time) : t('hist.pending')}
          value={`${kind === 'deposit' ? '+' : '−'}${btcText(amount)}`}
          open={open === at}
          onToggle={(isOpen) => setOpen(isOpen ? at : undefined)}
        >
          <Facts
            facts={{
              [t('review.level')]: levelBadge(level),
              [t('hist.fee')]: fee !== undefined && btcText(fee),
              [t('hist.receipt')]: <ReceiptLink hash={txid} href={pqbtcExplorerTx(network, txid)} />,
            }}
          />
        </UnfoldRow>
      ))}
    </Rows>
  )
}
