import { joinSentences } from '#app/i18n/joinSentences.ts'
import { Money } from '#app/ui/Money.tsx'
import { PQ_PAYER_KEEPS } from '#core/pq/pqNetworks.ts'
import { usePqT } from '#pq/texts.ts'

import { PqOverview } from './PqOverview.tsx'
import type { PqTaskProps } from './PqTask.ts'
import { replaceWay } from './replaceWay.ts'
import { coinSum } from './sums.ts'

export type PqTaskName = 'send' | 'swap' | 'nft' | 'replace' | 'deposit'

export function PqHome({
  view,
  state,
  ...page
}: Pick<PqTaskProps, 'view' | 'state' | 'portfolio' | 'onClose'> & { onTask: (task: PqTaskName) => void }) {
  const t = usePqT()
  const { net, chain, fees } = view
  const { address, balance, deposit } = state
  const network = chain.name
  const hotKey = state.deployed ? state : undefined
  return (
    <PqOverview
      {...page}
      view={view}
      words={{
        title: t('title', view.coin),
        address: t('address', { network }),
        addressNote: joinSentences(t('addressOnly', { network }), !hotKey && t('addressNew')),
        tokens: t('tokens'),
        payerNote: t('mainNote'),
      }}
      holds={{
        address,
        raw: balance,
        payerRaw: view.payerRaw,
        payerNeed: PQ_PAYER_KEEPS[net],
        hotKey,
      }}
      facts={{ [t('held')]: deposit > 0n && <Money>{coinSum(deposit, chain)}</Money> }}
      ways={[
        net === 'ethereum' && { task: 'nft', icon: 'nfts', name: t('nft'), note: t('nftNote') },
        replaceWay(hotKey),
        fees !== undefined &&
          deposit > fees.kept && { task: 'deposit', icon: 'withdraw', name: t('moveDeposit') },
      ]}
      canSwap={net === 'monad'}
    />
  )
}
