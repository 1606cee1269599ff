import { SETTLEMENT_CHAIN_IDS, SETTLEMENT_CHAINS } from '#app/settings/settlementChains.ts'
import { ChainIcon } from '#app/ui/ChainIcon.tsx'
import { Choices } from '#app/ui/Choices.tsx'
import { haptic } from '#app/ui/motion/haptic.ts'
import { useSetting } from '#app/ui/useSetting.ts'

import { useYouT } from './texts.ts'

export function HomeBase() {
  const t = useYouT()
  const [chosen, choose] = useSetting('settlementChain')
  const { name, symbol } = SETTLEMENT_CHAINS[chosen]
  const title = t('you.home.title', { name, symbol })
  return (
    <section className="z-stack simple-chains">
      <div>
        <h2 className="z-head">{title}</h2>
        <p className="z-note">{t('you.home.detail')}</p>
      </div>
      <Choices
        look="fill"
        label={title}
        choices={SETTLEMENT_CHAIN_IDS.map((id) => ({
          id,
          text: SETTLEMENT_CHAINS[id].label,
          mark: <ChainIcon chainId={id} size={14} />,
        }))}
        chosen={chosen}
        onChoose={(id) => {
          haptic('tick')
          void choose(id)
        }}
      />
    </section>
  )
}
