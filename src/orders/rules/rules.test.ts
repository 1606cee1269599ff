import { beforeEach, expect, test } from 'vitest'

import { useProposalRequest } from '#app/session/proposalRequest.ts'
import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import { kvStore } from '#lib/kvStore.ts'
import { CHOG, portfolioOf, rowOf, ruleOf } from '#orders/testing/testRules.ts'

import { armRule } from './armRule.ts'
import { tradeByHand } from './askedTrade.ts'
import { evaluate, type PriceTick } from './core/evaluate.ts'
import { type OrderRule, priceKey, type RuleFields } from './core/orderRule.ts'
import { ruleAction } from './core/ruleAction.ts'
import { afterFailure, afterFire, afterRearm } from './core/transitions.ts'
import { describeRule } from './describeRule.ts'
import { openAskedTrade } from './openAskedTrade.ts'
import { cancelRule, changeRule, listRules, onOrdersChange, pruneRules, rearmRule } from './ruleStore.ts'
import { validateRule } from './validateRule.ts'

const HOUR = 3_600_000
const NOW = 100 * HOUR
const STOP = { kind: 'stop', trigger: 1, fraction: 1 } as const
const TRAIL = { kind: 'trailing', side: 'sell', trailPct: 10, mark: 100, fraction: 0.5 } as const
const BRACKET = { kind: 'oco', takeProfit: 2000.567, stopLoss: 0.8, fraction: 0.25 } as const
const LIMIT = { kind: 'limit', side: 'buy', trigger: 0.000123456789, amount: 20 } as const
const DCA = { kind: 'dca', amount: 5, intervalMs: HOUR, nextRunAt: 10 * HOUR, maxFires: 3 } as const

const at = (price: number, ageMs = 0): PriceTick => ({ key: priceKey(CHOG), price, at: NOW - ageMs })

/** What fires at each price, with every run succeeding. */
function walk(fields: RuleFields, prices: readonly number[]): string[] {
  let rule = ruleOf(fields)
  return prices.map((price) => {
    const { fire, updated } = evaluate([rule], [at(price)], NOW)
    rule = fire[0] ? afterFire(fire[0].rule, fire[0], NOW) : (updated[0] ?? rule)
    return fire[0]?.reason ?? ''
  })
}

beforeEach(keepStoreInMemory)

test.each<[RuleFields, number[], string[]]>([
  [STOP, [1.01, 1, 0.5], ['', '≤ 1 at 1', '']],
  [{ ...STOP, kind: 'take_profit', trigger: 2 }, [1.99, 2], ['', '≥ 2 at 2']],
  [{ ...STOP, maxFires: 2 }, [0.9, 1.002, 0.9, 1.003, 0.8], ['≤ 1 at 0.9', '', '', '', '≤ 1 at 0.8']],
  [TRAIL, [120, 109, 108], ['', '', 'trailing ≤ 108 at 108']],
  [{ ...TRAIL, side: 'buy', amount: 1 }, [80, 87, 89], ['', '', 'trailing ≥ 88 at 89']],
  [{ ...BRACKET, maxFires: 5 }, [1, 2001, 0.1], ['', 'take-profit 2,000.57 hit at 2,001', '']],
  [{ ...BRACKET, takeProfit: 0.5 }, [0.6], ['stop 0.8 hit at 0.6']],
  [LIMIT, [0.0002, 0.0001], ['', '≤ 0.000123457 at 0.0001']],
  [{ ...LIMIT, side: 'sell', trigger: 3 }, [2, 4], ['', '≥ 3 at 4']],
])('%j over the prices %j', (fields, prices, reasons) => {
  expect(walk(fields, prices)).toEqual(reasons)
})

test.each<[PriceTick[], number]>([
  [[at(0.5, 90_000)], 1],
  [[at(0.5, 90_001)], 0],
  [[at(2, 1), at(0.5, 2)], 0],
  [[at(0.5, 5), at(2, 5), at(Infinity)], 1],
  [[at(0), at(-1), at(NaN)], 0],
])('only the latest fresh, real price counts: %j', (ticks, fired) => {
  expect(evaluate([ruleOf(STOP)], ticks, NOW).fire).toHaveLength(fired)
})

test('a rule that waits for its retry neither fires nor moves its mark, and the sixth failure alerts', () => {
  const ask = { at: NOW, price: 1 }
  let rule: OrderRule = ruleOf(TRAIL)
  const waits = Array.from(
    { length: 5 },
    () => ((rule = afterFailure(rule, 'no', NOW, ask)).state as { at: number }).at - NOW,
  )
  expect(waits).toEqual([30_000, 60_000, 120_000, 240_000, 480_000])
  for (const price of [1, 500]) expect(evaluate([rule], [at(price)], NOW)).toEqual({ fire: [], updated: [] })
  expect(afterFailure(rule, 'x'.repeat(300), NOW, ask)).toMatchObject({
    state: { is: 'asking', ask },
    lastError: 'x'.repeat(200),
  })
})

test.each([
  [10, 11],
  [12.5, 13],
  [12, 13],
])('a recurring buy due at 10 and run or armed again at %d is next due at %d', (now, next) => {
  const rule = ruleOf(DCA)
  expect(evaluate([rule], [], now * HOUR).fire).toMatchObject([{ price: 0, reason: 'scheduled' }])
  for (const moved of [afterFire(rule, { price: 1 }, now * HOUR), afterRearm(rule, now * HOUR)])
    expect(moved).toMatchObject({ state: { is: 'armed' }, nextRunAt: next * HOUR })
})

test.each<[RuleFields, number | undefined, object]>([
  [TRAIL, 3, { tool: 'sell', amount: '1.5' }],
  [TRAIL, 0.0000001, { tool: 'sell', amount: '0.00000005' }],
  [TRAIL, undefined, { tool: 'sell' }],
  [{ ...STOP, fraction: 0.9995 }, undefined, { tool: 'sell', amount: 'all' }],
  [{ ...LIMIT, side: 'sell' }, 3, { tool: 'sell', amount: '20' }],
  [{ ...DCA, amount: 1e-7 }, 3, { tool: 'buy_by_address', pay: 'MON', amount: '0.0000001' }],
])('the trade of %j with %s held', (fields, held, action) => {
  expect(ruleAction(ruleOf(fields), held)).toEqual({ token: CHOG.token, chain: 'monad', ...action })
})

test('after a part was sold, the rest is proposed, as a figure that a form takes', () => {
  const parts = [{ hash: '0x1', amount: 0.1 }]
  const rule = ruleOf({ ...LIMIT, side: 'sell', amount: 0.3 })
  const asking = { ...rule, state: { is: 'asking', ask: { at: 1, price: 1, amount: 0.3, parts } } } as const
  expect(tradeByHand(asking, undefined)).toMatchObject({ tool: 'sell', amount: '0.2' })
})

test.each<[RuleFields, number | undefined, string[]]>([
  [{ ...STOP, trigger: 5 }, 5, ['A stop must be below the current price (5).']],
  [{ ...STOP, trigger: 5 }, undefined, []],
  [
    { ...STOP, kind: 'take_profit', trigger: NaN, fraction: 1.1, slippageBps: 1001 },
    0,
    [
      'Slippage must be 0–10%.',
      'A take-profit needs a positive trigger price.',
      'The fraction must be between 0 and 100%.',
    ],
  ],
  [
    { ...LIMIT, side: 'sell' },
    1,
    ['A sell limit would fill immediately at the current price (1) — use a swap instead.'],
  ],
  [
    { ...TRAIL, side: 'buy', mark: 0 },
    0,
    ['A trailing rule starts from the current price.', 'A trailing buy needs an amount.'],
  ],
  [BRACKET, 0.8, ['The current price (0.8) must sit between the stop and the take-profit.']],
  [
    { ...DCA, intervalMs: 299_999, maxFires: 1001 },
    1,
    ['A DCA interval must be at least 5 minutes.', 'A DCA needs 1–1000 runs.'],
  ],
])('what speaks against %j at %s', (fields, current, faults) => {
  expect(validateRule(ruleOf(fields), current)).toEqual(faults)
})

test.each<[RuleFields, string]>([
  [STOP, 'Stop: sell all of CHOG at 1'],
  [TRAIL, 'Trailing sell: 10% off the high (100 → 90) on CHOG'],
  [BRACKET, 'Bracket CHOG: take profit 2,000.57 / stop 0.8 (25%)'],
  [{ ...DCA, intervalMs: 36 * HOUR }, 'DCA: buy CHOG with 5 MON every 2 d (0/3)'],
])('%j in words', (fields, text) => {
  expect(describeRule(ruleOf(fields))).toBe(text)
})

test('a rule that is invalid, or could never get a price, is not stored', async () => {
  await expect(armRule('0xA', CHOG, STOP, { current: 0.5 })).rejects.toThrow('must be below')
  await expect(armRule('0xA', { ...CHOG, chainId: 'custom-7', token: 'native' }, STOP)).rejects.toThrow(
    'could never fire',
  )
  await expect(armRule('0xA', { ...CHOG, pay: 'CHOG' }, DCA)).rejects.toThrow('another coin to pay with')
  expect(await listRules('0xa')).toEqual([])
})

test('a rule in a form that nobody knows is passed over, and stays', async () => {
  const unknown = { ...ruleOf(STOP), state: undefined, status: 'armed' }
  await kvStore.set('zelvar-orders:0xab', [unknown])
  const { id } = await armRule('0xAB', CHOG, STOP)
  expect((await listRules('0xAB')).map((rule) => rule.id)).toEqual([id])
  expect(await kvStore.get('zelvar-orders:0xab')).toContainEqual(unknown)
})

test('a trade opens while its rule asks for one, and not for a rule that was cancelled meanwhile', async () => {
  const { id } = await armRule('0xAB', CHOG, STOP)
  const asking = await changeRule('0xAB', id, (rule) => ({
    ...rule,
    state: { is: 'asking', ask: { at: NOW, price: 1 } },
  }))
  const open = async () => asking && openAskedTrade(asking, portfolioOf([rowOf(CHOG, 3)]))
  const proposed = () => useProposalRequest.getState().request?.action.tool
  expect([await open(), proposed()]).toEqual([true, 'sell'])
  useProposalRequest.setState({ request: null })
  await cancelRule('0xAB', id)
  expect([await open(), proposed()]).toEqual([false, undefined])
})

test('the 101st rule pushes out a finished one before an older armed one', async () => {
  const [oldest, cancelled] = [await armRule('0xA', CHOG, STOP), await armRule('0xA', CHOG, STOP)]
  await cancelRule('0xa', cancelled.id)
  for (let more = 0; more < 99; more++) await armRule('0xA', CHOG, STOP)
  const ids = (await listRules('0xa')).map(({ id }) => id)
  expect([ids.length, ids.at(-1), ids.includes(cancelled.id)]).toEqual([100, oldest.id, false])
})

test('a rule that ran can’t be cancelled or armed again, and is pruned after a week', async () => {
  const { id } = await armRule('0xA', CHOG, STOP)
  const live = await armRule('0xA', CHOG, STOP)
  const now = live.updatedAt + 1000 * HOUR
  await changeRule('0xA', id, (rule) => afterFire(rule, { price: 1 }, now))
  await cancelRule('0xA', id)
  await rearmRule('0xA', id)
  let saves = 0
  const stop = onOrdersChange(() => saves++)
  await pruneRules('0xA', now + 167 * HOUR)
  expect([saves, (await listRules('0xA')).map(({ state }) => state.is)]).toEqual([0, ['armed', 'fired']])
  await pruneRules('0xA', now + 168 * HOUR)
  expect([saves, await listRules('0xA')]).toEqual([1, [live]])
  stop()
})
