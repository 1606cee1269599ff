import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { SETTLEMENT_CHAIN_IDS, SETTLEMENT_CHAINS } from '#app/settings/settlementChains.ts'
import { ChainIcon } from '#app/ui/ChainIcon.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useSetting } from '#app/ui/useSetting.ts'

import { useHomeT } from './texts.ts'

export function HomeBase() {
  const t = useHomeT()
  const [chosen, choose] = useSetting('settlementChain')
  const { name, symbol } = SETTLEMENT_CHAINS[chosen]
  return (
    <Section title={t('homeBase.title')} aside={<span className="z-note">{t('homeBase.hint')}</span>}>
      <div className="z-segments" role="group" aria-label={t('homeBase.title')}>
        {SETTLEMENT_CHAIN_IDS.map((id) => (
          <button
            key={id}
            type="button"
            title={`${SETTLEMENT_CHAINS[id].name} · ${SETTLEMENT_CHAINS[id].symbol}`}
            aria-pressed={id === chosen}
            onClick={() => void choose(id)}
          >
            <ChainIcon chainId={id} size={16} />
            {SETTLEMENT_CHAINS[id].label}
          </button>
        ))}
      </div>
      <p className="z-note z-under">
        {renderRichText(t('homeBase.current', { name, symbol }), {
          b: (words) => <strong className="z-light">{words}</strong>,
        })}
      </p>
    </Section>
  )
}
