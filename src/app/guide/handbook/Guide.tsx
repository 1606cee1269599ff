import './guide.css'

import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { prefersReducedMotion } from '#app/ui/motion/prefersReducedMotion.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'

import { GUIDE_SECTIONS, type GuideBlock } from './sections.ts'
import { useGuideT } from './texts.ts'

export function Guide({ onClose }: { onClose: () => void }) {
  const t = useGuideT()
  const name = usePanelName()('guide')
  return (
    <Panel label={name} onClose={onClose}>
      <div className="z-guide__head">
        <PanelBar mark={<Logo size={36} />} title={name} note={t('guide.subtitle')} onClose={onClose} />
        <nav className="z-chips z-chips--scroll" aria-label={name}>
          {GUIDE_SECTIONS.map(({ id, icon, label }) => (
            <button key={id} className="z-chip" type="button" onClick={() => showSection(id)}>
              <Icon name={icon} small />
              {t(label)}
            </button>
          ))}
        </nav>
      </div>
      {GUIDE_SECTIONS.map(({ id, icon, eyebrow, title, blocks }) => (
        <section key={id} id={id} className="z-guide__section" aria-labelledby={`${id}-title`}>
          <header>
            <p className="z-light">
              <Icon name={icon} small /> {t(eyebrow)}
            </p>
            <h2 id={`${id}-title`} className="z-title" tabIndex={-1}>
              {t(title)}
            </h2>
          </header>
          {blocks.map((block, at) => (
            <Block key={at} block={block} />
          ))}
        </section>
      ))}
      <div className="z-guide__end">
        <BigButton onClick={onClose}>{t('guide.done')}</BigButton>
        <p className="z-note">{t('guide.footer')}</p>
      </div>
    </Panel>
  )
}

/** Also for the keyboard and a screen reader, which go on from the heading. */
function showSection(id: string): void {
  const behavior = prefersReducedMotion() ? 'instant' : 'smooth'
  document.getElementById(id)?.scrollIntoView({ behavior, block: 'start' })
  document.getElementById(`${id}-title`)?.focus({ preventScroll: true })
}

function Block({ block }: { block: GuideBlock }) {
  const t = useGuideT()
  const rich = (key: Parameters<typeof t>[0]) => renderRichText(t(key), { b: (words) => <b>{words}</b> })
  const nameOf = (title: Parameters<typeof t>[0] | { name: string }) =>
    typeof title === 'string' ? t(title) : title.name
  switch (block.is) {
    case 'text':
      return <p className="z-text">{rich(block.text)}</p>
    case 'warning':
      return <WarningBox>{rich(block.text)}</WarningBox>
    case 'checks':
      return (
        <div className="z-stack">
          {block.texts.map((key) => (
            <Notice key={key} tone="good">
              {rich(key)}
            </Notice>
          ))}
        </div>
      )
    case 'cards':
      return (
        <Rows>
          {block.items.map(([title, text]) => (
            <Row key={text} name={nameOf(title)} note={t(text)} wholeNote />
          ))}
        </Rows>
      )
    case 'steps':
      return (
        <ol className="z-points">
          {block.items.map(([title, text]) => (
            <li key={text}>
              <h3 className="z-name">{nameOf(title)}</h3>
              <p className="z-note">{t(text)}</p>
            </li>
          ))}
        </ol>
      )
    case 'picture':
      return <Picture src={block.src} alt={t(block.alt)} />
  }
}

/** The size keeps its room free, so that a jump further down ends at the right place. */
function Picture({ src, alt }: { src: string; alt: string }) {
  const [failed, fail] = useState(false)
  if (failed) return null
  return (
    <img
      className="z-guide__picture"
      src={src}
      alt={alt}
      width={390}
      height={560}
      loading="lazy"
      decoding="async"
      onError={() => fail(true)}
    />
  )
}
