import type { ReactNode } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { IconName } from '#app/ui/icons.ts'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { hostHas } from '#config/deployment/backend.ts'
import { COMING_SOON_CHAINS } from '#core/chains/chains.ts'

import type { useLearnT } from './texts.ts'

export interface LearnSlide {
  key: string
  eyebrow: string
  title: string
  /** The light of this slide. */
  accent: string
  /** The first one shows the app's own mark. */
  icon?: IconName
  body: ReactNode
}

const bold = { b: (words: string) => <b>{words}</b> }

export function learnSlides(t: ReturnType<typeof useLearnT>): LearnSlide[] {
  return [
    {
      key: 'hero',
      accent: '#836ef9',
      eyebrow: t('learn.hero.eyebrow'),
      title: t('learn.hero.title'),
      body: (
        <>
          <p className="z-text">{t('learn.hero.body')}</p>
          <p className="z-chips">
            {(['learn.hero.pill1', 'learn.hero.pill2', 'learn.hero.pill3'] as const).map((pill) => (
              <Tag key={pill}>{t(pill)}</Tag>
            ))}
          </p>
        </>
      ),
    },
    {
      key: 'privacy',
      accent: '#22c55e',
      icon: 'shield',
      eyebrow: t('learn.privacy.eyebrow'),
      title: t('learn.privacy.title'),
      body: (
        <>
          <p className="z-text">{renderRichText(t('learn.privacy.body'), bold)}</p>
          <div className="z-stack">
            {(
              [
                'learn.privacy.check1',
                'learn.privacy.check2',
                'learn.privacy.check3',
                'learn.privacy.check4',
              ] as const
            ).map((check) => (
              <Notice key={check} tone="good">
                {t(check)}
              </Notice>
            ))}
          </div>
        </>
      ),
    },
    {
      key: 'capabilities',
      accent: '#eab308',
      icon: 'explore',
      eyebrow: t('learn.cap.eyebrow'),
      title: t('learn.cap.title'),
      body: (
        <Rows>
          {(
            [
              ['plus', 'learn.cap.buy', 'learn.cap.buyDesc'],
              ['trade', 'learn.cap.swap', 'learn.cap.swapDesc'],
              ['mask', 'learn.cap.private', 'learn.cap.privateDesc'],
              ['sprout', 'learn.cap.stake', 'learn.cap.stakeDesc'],
              ...(hostHas('/stripe') ? [['card', 'learn.cap.onramp', 'learn.cap.onrampDesc'] as const] : []),
            ] as const
          ).map(([icon, name, note]) => (
            <Row key={name} icon={icon} name={t(name)} note={t(note)} wholeNote />
          ))}
        </Rows>
      ),
    },
    {
      key: 'howto',
      accent: '#38bdf8',
      icon: 'send',
      eyebrow: t('learn.how.eyebrow'),
      title: t('learn.how.title'),
      body: (
        <ol className="z-points">
          {(
            [
              ['learn.how.step1', 'learn.how.step1Desc'],
              ['learn.how.step2', 'learn.how.step2Desc'],
              ['learn.how.step3', 'learn.how.step3Desc'],
              ['learn.how.step4', 'learn.how.step4Desc'],
            ] as const
          ).map(([name, note]) => (
            <li key={name}>
              <h3 className="z-name">{t(name)}</h3>
              <p className="z-note">{t(note)}</p>
            </li>
          ))}
        </ol>
      ),
    },
    {
      key: 'agent',
      accent: '#a855f7',
      icon: 'agent',
      eyebrow: t('learn.agent.eyebrow'),
      title: t('learn.agent.title'),
      body: (
        <>
          <p className="z-text">{renderRichText(t('learn.agent.body'), bold)}</p>
          <p className="z-text">{t('learn.agent.autopilot')}</p>
          <p>
            <Tag>{t('learn.agent.badge')}</Tag>
          </p>
        </>
      ),
    },
    {
      key: 'chains',
      accent: '#f97316',
      icon: 'globe',
      eyebrow: t('learn.chains.eyebrow'),
      title: t('learn.chains.title'),
      body: (
        <>
          <p className="z-text">{t('learn.chains.body')}</p>
          {COMING_SOON_CHAINS.length > 0 && (
            <p className="z-chips">
              {COMING_SOON_CHAINS.map(({ id, symbol, color }) => (
                <span key={id} className="z-chip">
                  <i className="z-learn__dot" style={{ background: color }} />
                  {symbol}
                </span>
              ))}
            </p>
          )}
        </>
      ),
    },
    {
      key: 'cadence',
      accent: '#06b6d4',
      icon: 'refresh',
      eyebrow: t('learn.cadence.eyebrow'),
      title: t('learn.cadence.title'),
      body: (
        <>
          <p className="z-text">{renderRichText(t('learn.cadence.body'), bold)}</p>
          <p className="z-note">{t('learn.cadence.footer')}</p>
        </>
      ),
    },
  ]
}
