import { useState } from 'react'

import { Choices } from '#app/ui/Choices.tsx'
import type { KuruMarket } from '#trading/kuru/legacy/kuruProtocol.ts'
import { useBookT } from '#trading/kuru/screens/texts.ts'
import type { KuruDesk } from '#trading/kuru/screens/useKuruDesk.ts'

import { KuruAddMarketCard } from './KuruAddMarketCard.tsx'
import { KuruVaultCard } from './KuruVaultCard.tsx'
import { useKuruV1T } from './texts.ts'

const CARDS = ['vault', 'add'] as const

export function KuruMarketsTab({ desk, market }: { desk: KuruDesk; market: KuruMarket | undefined }) {
  const t = useKuruV1T()
  const book = useBookT()
  const [card, setCard] = useState<(typeof CARDS)[number]>('vault')
  return (
    <>
      <Choices
        label={book('kuru.tab.markets')}
        choices={CARDS.map((id) => ({ id, text: t(`markets.tab.${id}`) }))}
        chosen={card}
        onChoose={setCard}
      />
      {card === 'add' && <KuruAddMarketCard owner={desk.owner} onChanged={desk.refresh} />}
      {card === 'vault' &&
        (market ? (
          <KuruVaultCard key={market.address} desk={desk} market={market} />
        ) : (
          <p className="z-text">{t('markets.vault.pickFirst')}</p>
        ))}
    </>
  )
}
