import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Section } from '#app/ui/Section.tsx'
import { stockIssuers } from '#config/deployment/stockIssuers.ts'

import { useDisclosuresT } from './disclosureTexts.ts'

const BEFORE_ISSUERS = ['who', 'fees', 'conflicts'] as const
const AFTER_ISSUERS = ['venues', 'defaults', 'mev', 'security', 'before'] as const

export function StockDisclosures({ onClose }: { onClose: () => void }) {
  const t = useDisclosuresT()
  const topic = (id: (typeof BEFORE_ISSUERS | typeof AFTER_ISSUERS)[number]) => (
    <Section key={id} title={t(`disc.${id}.title`)}>
      <Paragraph text={t(`disc.${id}.body`)} />
    </Section>
  )
  return (
    <BottomSheet title={t('disc.title')} onClose={onClose}>
      {BEFORE_ISSUERS.map(topic)}
      <Section title={t('disc.listed.title')}>
        <div className="z-group">
          <Paragraph text={t('disc.listed.what')} />
          <Paragraph text={t('disc.listed.risks')} />
          <Paragraph text={t('disc.listed.terms')} />
          <div className="z-chips">
            {stockIssuers.map(({ name, site }) => (
              <a key={name} className="z-chip" href={site} target="_blank" rel="noopener noreferrer">
                {name}
              </a>
            ))}
          </div>
        </div>
      </Section>
      {AFTER_ISSUERS.map(topic)}
    </BottomSheet>
  )
}

function Paragraph({ text }: { text: string }) {
  return <p className="z-text">{renderRichText(text, { b: (words) => <b>{words}</b> })}</p>
}
