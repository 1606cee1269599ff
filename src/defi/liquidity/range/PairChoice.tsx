import { Fragment } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { Choices } from '#app/ui/Choices.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { MarketChips } from '#app/ui/trade/MarketChips.tsx'
import { emphasised } from '#defi/liquidity/emphasised.tsx'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { feePercent, liquidityText, priceText } from './core/figures.ts'
import { useV4T } from './texts.ts'
import { NO_AMOUNTS } from './typedAmounts.ts'
import { type NewPosition, PAIR_TOKENS } from './useNewPosition.ts'

export function PairChoice({ form }: { form: NewPosition }) {
  const t = useV4T()
  const { pool, pools, change } = form
  const tokens = PAIR_TOKENS.map((token) => ({
    id: token.address,
    text: token.symbol,
    mark: <TokenMark {...token} badge={false} size={20} />,
  }))
  const markets = pools.map(({ id, key, liquidity, tokens: pair }) => ({
    id,
    name: t('v4.feeTier', { pct: feePercent(key.fee) }),
    note: liquidity === 0n ? t('v4.empty') : t('v4.liq', { value: liquidityText(liquidity, pair) }),
  }))
  return (
    <Section title={t('v4.pair')}>
      <div className="z-group">
        {(['tokenA', 'tokenB'] as const).map((row) => (
          <Fragment key={row}>
            <p className="z-label">{t(`v4.${row}`)}</p>
            <Choices
              look="scroll"
              label={t(`v4.${row}`)}
              choices={tokens}
              chosen={form[row]}
              onChoose={(token) => change({ [row]: token, poolId: undefined, texts: NO_AMOUNTS })}
            />
          </Fragment>
        ))}
        {form.error && (
          <Notice tone="bad" again={form.readAgain}>
            {humanizeError(form.error, t('v4.poolsUnreadable'))}
          </Notice>
        )}
        {form.isPending && <Notice tone="wait">{t('v4.lookingPools')}</Notice>}
        {!pool && !form.isPending && !form.error && <Notice tone="bad">{t('v4.noPool')}</Notice>}
        {pool && (
          <>
            <MarketChips
              groups={[{ label: t('v4.pools'), markets }]}
              chosen={pool.id}
              onChoose={(poolId) => change({ poolId, texts: NO_AMOUNTS })}
            />
            <p className="z-note">
              {emphasised(
                t('v4.poolLine', {
                  base: pool.tokens[0].symbol,
                  price: priceText(pool.price),
                  quote: pool.tokens[1].symbol,
                  tick: pool.tick,
                  spacing: pool.key.tickSpacing,
                }),
              )}
              {pool.liquidity === 0n && ` · ${t('v4.poolEmpty')}`}
            </p>
          </>
        )}
      </div>
    </Section>
  )
}
