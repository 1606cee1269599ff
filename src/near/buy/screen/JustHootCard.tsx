import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { launchpads } from '#config/deployment/launchpads.ts'
import { WRAP_NEAR } from '#core/chains/near/nearTokens.ts'
import { fmtPips } from '#near/swap/core/pips.ts'
import type { JustHootMarket } from '#portfolio/near/getJustHootMarket.ts'

import { useBuyT } from './texts.ts'

/** With neither market nor error it is still being read. */
export function JustHootCard({ market, error }: { market: JustHootMarket | undefined; error: Error | null }) {
  const t = useBuyT()
  if (!market)
    return error ? (
      <Notice tone="bad">{t('jh.unreadableErr', { error: humanizeError(error) })}</Notice>
    ) : (
      <Notice icon="clock">{t('jh.reading')}</Notice>
    )
  const { taxPips, quoteToken } = market
  const tax = t(market.taxOnEveryTransfer ? 'jh.taxEvery' : 'jh.taxBuySell', { pct: fmtPips(taxPips) })
  return (
    <Section title={t('jh.title', market)}>
      <div className="z-group">
        <Facts
          pane
          facts={{
            [t('jh.tokenTax')]: taxPips > 0 ? tax : t('jh.taxNone'),
            [t('jh.poolFee')]: t('jh.eachWay', { pct: fmtPips(market.poolFeePips) }),
            [t('jh.pricedIn')]:
              quoteToken !== WRAP_NEAR &&
              (quoteToken.length > 30 ? `${quoteToken.slice(0, 14)}…` : quoteToken),
          }}
        />
        <p className="z-note">{t('jh.dao', launchpads.justHoot)}</p>
      </div>
    </Section>
  )
}
