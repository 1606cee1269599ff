// Two tabs pass over the same rules along a random price path, while tabs die, answers are lost, writes fail and the
// person cancels and arms again. The chain's own list of trades is the judge.

import { expect, test, vi } from 'vitest'

import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import { kvStore } from '#lib/kvStore.ts'
import { type Random, randomOf } from '#lib/randomOf.ts'
import { armRule } from '#orders/rules/armRule.ts'
import type { RuleFields } from '#orders/rules/core/orderRule.ts'
import { cancelRule, listRules, rearmRule } from '#orders/rules/ruleStore.ts'
import { CHOG, testHost } from '#orders/testing/testRules.ts'

import type { RuleExecutor } from './ordersHost.ts'
import { type Engine, tick } from './tick.ts'

const SEEDS = Number(process.env['RUNS'] ?? 150)
const SLOT_MS = 300_000
const RULES: readonly RuleFields[] = [
  { kind: 'stop', trigger: 0.9, fraction: 0.5 },
  { kind: 'oco', takeProfit: 1.1, stopLoss: 0.85, fraction: 1 },
  { kind: 'trailing', side: 'sell', trailPct: 8, mark: 1, fraction: 1 },
  { kind: 'limit', side: 'buy', trigger: 0.97, amount: 5, maxFires: 3 },
  { kind: 'dca', amount: 5, intervalMs: SLOT_MS, nextRunAt: 0, maxFires: 6 },
]

/** Lets other work cut in. */
async function yieldTurns(random: Random): Promise<void> {
  for (let turns = random() * 12; turns > 1; turns--) await Promise.resolve()
}

async function play(seed: number, faults: { failsWrites: () => boolean }): Promise<number> {
  const random = randomOf(seed)
  const owner = `0x${seed}`
  faults.failsWrites = () => false
  const rules = await Promise.all(RULES.map((fields) => armRule(owner, CHOG, fields)))
  const chain = new Map<string, { id: string; slot: number; landed: boolean }>()
  const cancelled = new Set<string>()
  const afterCancel: string[] = []
  let [price, isDead] = [1, false]
  faults.failsWrites = () => isDead || random() < 0.03

  const execute: RuleExecutor = async ({ hit: { rule }, beforeBroadcast }) => {
    const hash = `0x${chain.size}-${random()}`
    await yieldTurns(random)
    if (random() < 0.1) await cancel(rule.id)
    const wasCancelled = cancelled.has(rule.id)
    await beforeBroadcast({ hash })
    if (wasCancelled) afterCancel.push(rule.id)
    const [landed, luck] = [random() < 0.8, random()]
    if (luck > 0.05) chain.set(hash, { id: rule.id, slot: Math.floor(Date.now() / SLOT_MS), landed })
    await yieldTurns(random)
    // The tab dies, before or after the broadcast: nothing more of this pass is stored.
    isDead = luck < 0.2
    if (luck < 0.3) throw new Error('lost')
    if (luck < 0.45) return { ran: false, retry: false, alert: 'timeout', unconfirmedHash: hash }
    return landed ? { ran: true, hash, summary: '' } : { ran: false, retry: true, alert: 'reverted' }
  }
  const cancel = (id: string) =>
    cancelRule(owner, id).then(
      () => cancelled.add(id),
      () => undefined,
    )
  const prices = {
    getPrices: async () => {
      await yieldTurns(random)
      if (random() < 0.1) throw new Error('lost')
      return new Map([[CHOG.token.toLowerCase(), price]])
    },
  }
  const engine: Engine = {
    execute,
    prices,
    launchpads: prices,
    pricesNow: () => prices,
    lookUp: async ({ hash }) => {
      if (random() < 0.3) throw new Error('lost')
      const trade = chain.get(hash)
      return trade ? (trade.landed ? 'done' : 'reverted') : 'missing'
    },
  }
  const tab = () => yieldTurns(random).then(() => tick(engine, testHost(owner).host))
  const person = async () => {
    const { id } = rules[Math.floor(random() * rules.length)] ?? { id: '' }
    await yieldTurns(random)
    await (random() < 0.02 ? cancel(id) : rearmRule(owner, id))
  }

  for (let pass = 0; pass < 80; pass++) {
    vi.setSystemTime(pass * 30_000)
    price *= 1 + (random() - 0.5) * 0.1
    isDead = false
    await Promise.allSettled([tab(), tab(), person()])
  }

  const landed = [...chain.values()].filter((trade) => trade.landed)
  for (const { id, kind, maxFires, fires } of await listRules(owner)) {
    const slots = landed.filter((trade) => trade.id === id).map(({ slot }) => slot)
    expect(slots.length, `seed ${seed}: ${kind} traded too often`).toBeLessThanOrEqual(maxFires)
    expect(fires, `seed ${seed}: ${kind} counted a trade that never was`).toBeLessThanOrEqual(slots.length)
    const scheduled = kind === 'dca' ? slots : []
    expect(scheduled, `seed ${seed}: twice in a slot`).toEqual([...new Set(scheduled)])
  }
  expect(afterCancel, `seed ${seed}: sent after its cancel`).toEqual([])
  return landed.length
}

test('no rule trades more often than it may, twice in a slot, or after its cancel', async ({
  onTestFinished,
}) => {
  keepStoreInMemory()
  const faults = { failsWrites: () => false }
  const update = vi.mocked(kvStore.update)
  const write = update.getMockImplementation() ?? kvStore.update
  update.mockImplementation((key, change) =>
    faults.failsWrites() ? Promise.reject(new Error('not stored')) : write(key, change),
  )
  for (const log of ['warn', 'error'] as const) vi.spyOn(console, log).mockImplementation(() => undefined)
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => {
    vi.restoreAllMocks()
    vi.useRealTimers()
  })
  let trades = 0
  for (let seed = 0; seed < SEEDS; seed++) trades += await play(seed, faults)
  expect(trades).toBeGreaterThan(SEEDS * 3)
})
