/*
 * Lists an address's latest Algorand transactions, read through a query that is cached by address
 * for 30 seconds. Ghost rows show while it loads, and an empty list is told apart from a failed
 * read, which leaves the rows undefined. Each transaction becomes a row with its direction, its
 * time and a receipt link.
 */
import { useQuery } from '@tanstack/react-query'

import { GhostRows } from '#app/ui/GhostRows.tsx'
import { ReceiptLink } from '#app/ui/ReceiptLink.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { algorandExplorerTx } from '#chains/algorand/algorandClient.ts'
import { getAlgorandActivity } from '#chains/algorand/getAlgorandActivity.ts'
import { formatUnixTime } from '#lib/format/time.ts'
import { sumOf } from '#otherchains/parts/sumOf.ts'

import { type AlgoToken, popularAlgoToken } from './algoToken.ts'
import { useAlgorandT } from './texts.ts'

const ICONS = { in: 'request', out: 'send', self: 'loop' } as const
const ASKED = 15
const SHOWN = 10

export function AlgorandActivity({ address, held }: { address: string; held: readonly AlgoToken[] }) {
  const t = useAlgorandT()
  const { data: rows, isPending } = useQuery({
    queryKey: ['algo-activity', address],
    queryFn: () => getAlgorandActivity(address, ASKED),
    staleTime: 30_000,
  })
  return (
    <Section title={t('activity')}>
      {isPending && <GhostRows />}
      {!isPending && !rows?.length && <p className="z-note">{t(rows ? 'noActivity' : 'activityUnread')}</p>}
      {rows && rows.length > 0 && (
        <Rows>
          {rows.slice(0, SHOWN).map(({ id, direction, type, time, assetId, amount }) => {
            // A coin that is neither popular nor held has no known symbol or decimals, so its row
            // shows "#" and the asset id instead of a sum.
            const token = popularAlgoToken(assetId) ?? held.find((one) => one.id === assetId)
            // These are Algorand's names for an ALGO payment and an asset transfer. Other types
            // move no sum worth telling, so their rows get no value.
            const isTransfer = type === 'pay' || type === 'axfer'
            return (
              <Row
                key={id}
                icon={ICONS[direction]}
                name={t(isTransfer ? direction : type === 'appl' ? 'call' : 'other')}
                note={formatUnixTime(time / 1000)}
                value={isTransfer && (token ? sumOf(amount, token) : `#${assetId}`)}
                under={<ReceiptLink hash={id} href={algorandExplorerTx(id)} />}
              />
            )
          })}
        </Rows>
      )}
    </Section>
  )
}
