import { Choices } from '#app/ui/Choices.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { symbolChoices } from '#orders/heldTokens.ts'
import { formatRulePrice } from '#orders/rules/core/evaluate.ts'
import { humanInterval } from '#orders/rules/describeRule.ts'

import { Chips } from './Chips.tsx'
import { DAY_MS, type RuleDraft } from './ruleDraft.ts'
import { useOrdersT } from './texts.ts'

const TRAILS = ['5', '10', '15', '25'].map((id) => ({ id, text: `${id}%` }))
const SHARES = [0.25, 0.5, 0.75, 1]
const CADENCES = [
  [DAY_MS / 24, 'h1'],
  [DAY_MS / 4, 'h6'],
  [DAY_MS, 'daily'],
  [DAY_MS * 7, 'weekly'],
] as const

interface KindFieldsProps {
  draft: RuleDraft
  change: (edit: Partial<RuleDraft>) => void
  current: number | undefined
  symbol: string | undefined
  payable: readonly string[]
}

export const dollarsOf = (price: number | undefined): string => (price ? `$${formatRulePrice(price)}` : '—')

export function KindFields({ draft, change, current, symbol, payable }: KindFieldsProps) {
  const t = useOrdersT()
  const { kind, side, pay } = draft
  const figure = (name: 'trigger' | 'takeProfit' | 'stopLoss' | 'trailPct' | 'amount') => ({
    value: draft[name],
    onChange: (text: string) => change({ [name]: text }),
  })
  const price = { unit: 'USD', placeholder: current ? formatRulePrice(current) : '0.00' }
  const sides = {
    label: t('orders.form.side'),
    chosen: side,
    onChoose: (id: typeof side) => change({ side: id }),
  }
  // The agent may have asked for 30 %.
  const isOther = draft.fraction > 0 && !SHARES.includes(draft.fraction)
  const shares = isOther ? [draft.fraction, ...SHARES] : SHARES
  const share = (
    <Chips
      label={t('orders.form.sell')}
      choices={shares.map((id) => ({
        id,
        text: id === 1 ? t('orders.form.all') : `${Math.round(id * 100)}%`,
      }))}
      chosen={draft.fraction}
      onChoose={(fraction) => change({ fraction })}
    />
  )
  const spend = (label: 'spend' | 'spendPerBuy') => (
    <>
      <NumberField label={t(`orders.form.${label}`, { pay })} unit={pay} {...figure('amount')} />
      <Chips
        label={t('orders.form.payWith')}
        choices={symbolChoices([...payable, pay])}
        chosen={pay}
        onChoose={(id) => change({ pay: id })}
      />
    </>
  )

  switch (kind) {
    case 'stop':
    case 'take_profit':
      return (
        <>
          <NumberField label={t('orders.form.triggerPrice')} {...price} {...figure('trigger')} />
          {share}
        </>
      )
    case 'oco':
      return (
        <>
          <NumberField key="up" label={t('orders.form.tpAt')} {...price} {...figure('takeProfit')} />
          <NumberField key="down" label={t('orders.form.slAt')} {...price} {...figure('stopLoss')} />
          {share}
        </>
      )
    case 'trailing':
      return (
        <>
          <Segments
            {...sides}
            choices={[
              { id: 'sell', text: t('orders.form.sellPullback') },
              { id: 'buy', text: t('orders.form.buyBounce') },
            ]}
          />
          <NumberField
            key="trail"
            label={t('orders.form.trail')}
            unit="%"
            note={t('orders.form.trailNote', { price: dollarsOf(current) })}
            {...figure('trailPct')}
          />
          <Choices
            label={t('orders.form.trail')}
            choices={TRAILS}
            chosen={draft.trailPct}
            onChoose={(trailPct) => change({ trailPct })}
          />
          {side === 'sell' ? share : spend('spend')}
        </>
      )
    case 'limit':
      return (
        <>
          <Segments
            {...sides}
            choices={(['buy', 'sell'] as const).map((id) => ({ id, text: t(`orders.form.side.${id}`) }))}
          />
          <NumberField
            label={t(side === 'buy' ? 'orders.form.buyAtOrBelow' : 'orders.form.sellAtOrAbove')}
            {...price}
            {...figure('trigger')}
          />
          {side === 'buy' ? (
            spend('spend')
          ) : (
            <NumberField
              label={t('orders.form.amount', { symbol: symbol ?? t('orders.form.token') })}
              {...figure('amount')}
            />
          )}
        </>
      )
    case 'dca':
      return (
        <>
          {spend('spendPerBuy')}
          <Chips
            label={t('orders.form.every')}
            choices={CADENCES.map(([id, name]) => ({ id, text: t(`orders.interval.${name}`) }))}
            chosen={draft.intervalMs}
            onChoose={(intervalMs) => change({ intervalMs })}
            note={t('orders.form.dcaNote', { interval: humanInterval(draft.intervalMs) })}
          />
          <NumberField
            label={t('orders.form.runs')}
            value={draft.runs}
            onChange={(runs) => change({ runs })}
          />
        </>
      )
  }
}
