import { useEffect, useState } from 'react'

import { agoText } from '#app/i18n/agoText.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { localizeLegLabel } from '#app/i18n/localizeTransactionText.ts'
import { IconButton } from '#app/ui/IconButton.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { dismissRoute } from '#chains/evm/sentLedger.ts'
import { chainById } from '#core/chains/chains.ts'
import type { RouteRun } from '#swap/core/routeRun.ts'
import type { RouteCheck } from '#swap/execute/routeCheck.ts'
import { providerShortName } from '#swap/routing/providerName.ts'

import { useRouteT } from './routeTexts.ts'
import { usePendingT } from './texts.ts'
import { usePendingRoutes } from './usePendingRoutes.ts'

const CLOCK_MS = 15_000

/** Swaps that were cut off or aren't confirmed. Nothing is drawn when there are none. */
export function PendingRoutes() {
  const t = useRouteT()
  const routes = usePendingRoutes()
  if (routes.length === 0) return null
  return (
    <Section title={t('pending.swaps')}>
      <Rows>
        {routes.map((route) => (
          <RouteCard key={route.run.id} {...route} />
        ))}
      </Rows>
    </Section>
  )
}

const TONES = {
  pending: 'wait',
  confirmed: 'good',
  failed: 'bad',
  dropped: 'bad',
  unknown: undefined,
} as const

function RouteCard({ run, check }: { run: RouteRun; check: RouteCheck | undefined }) {
  const t = useRouteT()
  const pendingT = usePendingT()
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), CLOCK_MS)
    return () => clearInterval(timer)
  }, [])
  const { state = 'unknown' } = check ?? {}
  const tone = TONES[state]
  const title = t('pending.swapVia', { provider: providerShortName(run.provider) })
  const status = check ? t(`pending.state.${state}`) : pendingT('pending.checking')
  return (
    <div data-notice={`${status} · ${title}`} data-notice-tone={tone ?? 'wait'}>
      <div className="z-row-and-key">
        <Row
          icon="trade"
          name={title}
          note={`${chainById(run.fromChainId)?.name ?? run.fromChainId} · ${agoText(run.createdAt, now)}`}
          wholeNote
          under={<Money {...(tone && { tone })}>{status}</Money>}
        />
        {state !== 'pending' && (
          <IconButton
            icon="close"
            label={pendingT('pending.dismiss')}
            onClick={() => void dismissRoute(run.id).catch(() => undefined)}
          />
        )}
      </div>
      <div className="z-row-foot">
        <ul className="z-note">
          {run.legs.map(({ label, explorer }, at) => {
            const outcome = t(`pending.leg.${check?.legs[at] ?? 'unknown'}`)
            return (
              <li key={at}>
                {localizeLegLabel(label)}:{' '}
                {explorer ? (
                  <a href={explorer} target="_blank" rel="noopener noreferrer">
                    {outcome}
                  </a>
                ) : (
                  outcome
                )}
              </li>
            )
          })}
        </ul>
        <p className="z-note">
          {joinSentences(
            check &&
              t(`pending.money.${state === 'failed' ? 'dropped' : state === 'pending' ? 'unknown' : state}`),
            t('pending.statusOnly'),
          )}
        </p>
      </div>
    </div>
  )
}
