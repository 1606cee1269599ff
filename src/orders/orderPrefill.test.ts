import { expect, test } from 'vitest'

import { prefillFromAction } from './orderPrefill.ts'
import { fieldsOf, startingDraft, usdAtHit } from './panel/ruleDraft.ts'
import { CHOG, rowOf } from './testing/testRules.ts'

const [protect, rule] = [{ tool: 'protect_position' }, { tool: 'set_rule' }]

test.each([
  [
    { ...protect, stop: '0.8', take_profit: '$1,400', fraction: '50%' },
    { kind: 'oco', stopLoss: 0.8, takeProfit: 1400, fraction: 0.5 },
  ],
  [
    { ...protect, stop: '0.8', trailing: '15%' },
    { kind: 'trailing', side: 'sell', trailPct: 15, mark: 2, fraction: 1 },
  ],
  [
    { ...rule, kind: 'stop', stop: '$0.8', take_profit: '3' },
    { kind: 'stop', trigger: 0.8 },
  ],
  [
    { ...rule, kind: 'TP', target: '3', fraction: '0.3' },
    { kind: 'take_profit', trigger: 3, fraction: 0.3 },
  ],
  [
    { ...rule, kind: 'grid', target: 'low' },
    { kind: 'stop', trigger: 0 },
  ],
  [
    { ...rule, kind: 'limit', target: '0,035', amount: '1,5' },
    { kind: 'limit', side: 'buy', trigger: 0.035, amount: 1.5 },
  ],
  // A buy counts what it spends.
  [{ ...rule, kind: 'limit', amount: '100 CHOG' }, { amount: 0 }],
  [{ ...rule, kind: 'limit', side: 'sell', amount: '100 CHOG' }, { amount: 100 }],
  [{ ...rule, kind: 'limit', amount: '$1,000' }, { amount: 1000 }],
  [
    { ...rule, kind: 'dca', interval: '30 min', runs: '4' },
    { intervalMs: 1_800_000, maxFires: 4, nextRunAt: 77 },
  ],
  [
    { ...rule, kind: 'dca', interval: '1W' },
    { intervalMs: 604_800_000, maxFires: 10 },
  ],
  [{ ...rule, kind: 'dca', interval: 'daily' }, { intervalMs: 86_400_000 }],
  // Neither ten times nor once.
  [{ ...rule, kind: 'dca', runs: 'forever' }, { maxFires: 0 }],
  [
    { ...protect, trailing: '0.1' },
    { kind: 'trailing', trailPct: 0 },
  ],
  // That is no price.
  [
    { ...protect, stop: '10%' },
    { kind: 'stop', trigger: 0 },
  ],
  // Not a share that can be read: nobody asked for all.
  [{ ...protect, stop: '0.8', fraction: 'half' }, { fraction: 0 }],
  [{ ...protect, stop: '0.8', fraction: '1%' }, { fraction: 0.01 }],
  [{ ...protect, stop: '0.8', fraction: '100' }, { fraction: 1 }],
  [{ ...protect, stop: '0.8', fraction: '1,000' }, { fraction: 0 }],
  [{ ...rule, kind: 'stop', target: '0.8', amount: '100' }, { fraction: 0 }],
  [{ ...rule, kind: 'stop', target: '0.8', amount: 'all' }, { fraction: 1 }],
])('the proposal %j fills the form, which arms %j', (action, fields) => {
  const prefill = prefillFromAction(action, rowOf(CHOG, 3))
  expect(fieldsOf(startingDraft(prefill), prefill.current, 77)).toMatchObject(fields)
})

test('of a coin that isn’t held no amount is filled in, but what a buy spends is', () => {
  const draftOf = (change: object) => startingDraft(prefillFromAction({ ...rule, ...change }, undefined))
  expect(draftOf({ kind: 'limit', amount: '100', pay: 'MON' })).toMatchObject({ amount: '100', pay: 'MON' })
  expect(draftOf({ kind: 'dca', amount: '$100', pay: 'usd' })).toMatchObject({ amount: '100', pay: 'USDC' })
  expect(draftOf({ kind: 'dca', amount: '100', pay: 'EUR' })).toMatchObject({ amount: '', pay: 'USDC' })
  expect(draftOf({ kind: 'limit', side: 'sell', amount: '100' })).toMatchObject({ amount: '' })
})

test.each([
  [{ ...protect, stop: '0.5', fraction: '50%' }, 25],
  [{ ...protect, stop: '0.5', take_profit: '4' }, 400],
  [{ ...protect, trailing: '15%' }, 200],
  [{ ...rule, kind: 'limit', side: 'sell', target: '3', amount: '10' }, 30],
  [{ ...rule, kind: 'dca', amount: '10' }, 5],
])('%j trades for $%s when it hits', (action, usd) => {
  const draft = startingDraft(prefillFromAction(action, rowOf(CHOG, 100)))
  expect(usdAtHit(draft, { current: 2, held: 100, payPrice: 0.5 })).toBe(usd)
})
