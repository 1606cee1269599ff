import './learn.css'

import { type CSSProperties, useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Halo } from '#app/ui/Halo.tsx'
import { Icon } from '#app/ui/Icon.tsx'
import { Logo } from '#app/ui/Logo.tsx'
import { Panel } from '#app/ui/Panel.tsx'

import { learnSlides } from './slides.tsx'
import { useLearnT } from './texts.ts'

export function LearnMore({ onClose }: { onClose: () => void }) {
  const t = useLearnT()
  const slides = learnSlides(t)
  const [at, go] = useState(0)
  const slide = slides[at]
  if (!slide) return null
  const isLast = at === slides.length - 1
  const light = { '--color-zelvar-accent': slide.accent, '--color-zelvar-accent-hi': slide.accent }
  return (
    <Panel label={t('learn.header')} onClose={onClose}>
      <div className="z-scope z-learn" style={light as CSSProperties}>
        <header className="z-bar">
          <p className="z-head">{t('learn.header')}</p>
          <button className="z-chip" type="button" onClick={onClose}>
            {t('learn.skip')}
          </button>
        </header>
        <nav className="z-steps" aria-label={t('learn.header')}>
          {slides.map(({ key, title }, index) => (
            <button
              key={key}
              className={index <= at ? 'is-lit' : undefined}
              type="button"
              aria-label={title}
              aria-current={index === at ? 'step' : undefined}
              onClick={() => go(index)}
            />
          ))}
        </nav>
        {/* Made afresh, so that each slide arrives. */}
        <section key={slide.key} className="z-learn__slide" aria-live="polite">
          <div className="z-learn__sky">
            <Halo size={220} />
            <div className="z-learn__mark">
              {slide.icon ? <Icon name={slide.icon} size={88} /> : <Logo size={112} />}
            </div>
          </div>
          <div>
            <p className="z-light">{slide.eyebrow}</p>
            <h2 className="z-title">{slide.title}</h2>
          </div>
          {slide.body}
        </section>
        <Footer>
          <BigButton onClick={() => (isLast ? onClose() : go(at + 1))}>
            {t(isLast ? 'learn.getStarted' : 'learn.next')}
          </BigButton>
          {at > 0 ? (
            <BigButton variant="plain" onClick={() => go(at - 1)}>
              {t('learn.back')}
            </BigButton>
          ) : (
            // “Next” stays under the finger from page to page.
            <p className="z-end__wait" />
          )}
        </Footer>
      </div>
    </Panel>
  )
}
