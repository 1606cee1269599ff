// Lives of a wallet with two accounts in two tabs, along a random price path. Tabs die, lock and change their account,
// answers are lost, writes fail, an account is removed; the person cancels, arms again, makes some of the trades that rules ask for, and swaps for
// other reasons. The chain's own list of trades is the judge.

import { expect, test, vi } from 'vitest'

import type { Payment } from '#chains/payments.ts'
import { keepStoreInMemory } from '#chains/testing/keepStoreInMemory.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { kvStore } from '#lib/kvStore.ts'
import { type Random, randomOf } from '#lib/randomOf.ts'
import { armRule } from '#orders/rules/armRule.ts'
import { openAskedTrade } from '#orders/rules/openAskedTrade.ts'
import type { RuleFields } from '#orders/rules/core/orderRule.ts'
import { isFinished } from '#orders/rules/core/ruleState.ts'
import { cancelRule, listRules, rearmRule } from '#orders/rules/ruleStore.ts'
import { settleAskedTrades } from '#orders/rules/settleTrades.ts'
import { CHOG, portfolioOf, rowOf } from '#orders/testing/testRules.ts'

import type { OrdersHost, RuleExecutor } from './ordersHost.ts'
import { type Engine, tick } from './tick.ts'

const SEEDS = Number(process.env['RUNS'] ?? 150)
const SLOT_MS = 300_000
const DAY_MS = 86_400_000
const HELD = portfolioOf([rowOf(CHOG, 800)])
const RULES: readonly RuleFields[] = [
  { kind: 'stop', trigger: 0.9, fraction: 0.5, holder: 'vault' },
  { kind: 'oco', takeProfit: 1.1, stopLoss: 0.85, fraction: 1, holder: 'vault' },
  { kind: 'trailing', side: 'sell', trailPct: 8, mark: 1, fraction: 1, holder: 'vault' },
  { kind: 'limit', side: 'buy', trigger: 0.97, amount: 5, maxFires: 3, holder: 'vault' },
  { kind: 'dca', amount: 5, intervalMs: SLOT_MS, nextRunAt: 0, maxFires: 6, holder: 'vault' },
  { kind: 'stop', trigger: 0.95, fraction: 1, holder: 'wallet' },
  { kind: 'take_profit', trigger: 1.05, fraction: 0.5, holder: 'wallet' },
]

interface Tab {
  open: WalletAccount | undefined
  /** Counts locks and changes of account. */
  visit: number
}

/** Lets other work cut in. */
async function yieldTurns(random: Random): Promise<void> {
  for (let turns = random() * 12; turns > 1; turns--) await Promise.resolve()
}

async function play(seed: number, faults: { failsWrites: () => boolean }): Promise<number[]> {
  const random = randomOf(seed)
  const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item
  const accounts = ['a', 'b'].map((id) => ({ id, evmAddress: `0x${id}${seed}` }) as WalletAccount)
  /** Those that weren't removed. */
  let present = accounts
  const tabs: Tab[] = accounts.map((open) => ({ open, visit: 0 }))
  const wrong: string[] = []
  faults.failsWrites = () => false
  for (const { evmAddress } of accounts) for (const fields of RULES) await armRule(evmAddress, CHOG, fields)

  const chain = new Map<string, { id: string; slot: number; landed: boolean }>()
  const swaps: Payment[] = []
  const cancelled = new Set<string>()
  let [price, isDead, isHonest] = [1, false, false]
  faults.failsWrites = () => !isHonest && (isDead || random() < 0.03)
  const isLost = (chance: number) => !isHonest && random() < chance

  const execute: RuleExecutor = async ({ hit: { rule }, host, beforeBroadcast }) => {
    if (rule.holder === 'wallet') return { ran: false, retry: false, alert: 'Yours.' }
    const hash = `0x${chain.size}-${random()}`
    await yieldTurns(random)
    if (random() < 0.1) await cancel(rule.owner, rule.id)
    const wasCancelled = cancelled.has(rule.id)
    await beforeBroadcast({ hash })
    if (wasCancelled) wrong.push(`${rule.kind} sent after its cancel`)
    if (
      rule.owner !== host.account.evmAddress.toLowerCase() ||
      host.isElsewhere ||
      !present.includes(host.account)
    )
      wrong.push(`${rule.kind} traded for an account that isn’t open`)
    const [landed, luck] = [random() < 0.8, random()]
    if (luck > 0.05) chain.set(hash, { id: rule.id, slot: Math.floor(Date.now() / SLOT_MS), landed })
    await yieldTurns(random)
    // The tab dies, before or after the broadcast: nothing more of this pass is stored.
    isDead = luck < 0.2
    if (luck < 0.3) throw new Error('lost')
    if (luck < 0.45) return { ran: false, retry: false, alert: 'timeout', unconfirmedHash: hash }
    return landed ? { ran: true, hash, summary: '' } : { ran: false, retry: true, alert: 'reverted' }
  }
  const cancel = (owner: string, id: string) =>
    cancelRule(owner, id).then(
      () => cancelled.add(id),
      () => undefined,
    )
  const prices = {
    getPrices: async () => {
      await yieldTurns(random)
      if (isLost(0.1)) throw new Error('lost')
      return new Map([[CHOG.token.toLowerCase(), price]])
    },
  }
  const engine: Engine = {
    execute,
    pricesNow: () => prices,
    otherPricesNow: () => prices,
    quotePrice: async () => (isLost(0.1) ? Promise.reject(new Error('lost')) : price),
    lookUp: async ({ hash }) => {
      if (isLost(0.3)) throw new Error('lost')
      const trade = chain.get(hash)
      return trade ? (trade.landed ? 'done' : 'reverted') : 'missing'
    },
  }
  /** A pass over all accounts, as the loop of an open tab makes it. */
  const look = async (tab: Tab) => {
    await yieldTurns(random)
    const { open, visit } = tab
    if (!open) return
    const isOpen = () => tab.visit === visit
    await Promise.allSettled(
      present.map((account) => {
        const isElsewhere = account !== open
        const portfolio = () => (isElsewhere ? undefined : HELD)
        const notify: OrdersHost['notify'] = (_, __, ___, hit) => {
          if (hit?.action && isElsewhere) wrong.push('another account’s trade was offered')
        }
        return tick(engine, { account, portfolio, isOpen, isElsewhere, notify })
      }),
    )
  }
  /** Whoever opens an account finds what it has swapped since. */
  const visit = async (tab: Tab, open: WalletAccount | undefined) => {
    Object.assign(tab, { open, visit: tab.visit + 1 })
    if (open) await settle(open, swaps).catch(() => undefined)
  }
  const settle = ({ id, evmAddress }: WalletAccount, payments: readonly Payment[]) =>
    settleAskedTrades(
      evmAddress,
      payments.filter(({ accountId }) => accountId === id),
    )
  const person = async (tab: Tab) => {
    await yieldTurns(random)
    if (random() < 0.1) await visit(tab, oneOf([...present, undefined]))
    const { open } = tab
    if (!open) return
    const rule = oneOf(await listRules(open.evmAddress))
    if (random() < 0.02) await cancel(open.evmAddress, rule.id)
    else if (random() < 0.3) await rearmRule(open.evmAddress, rule.id)
    if (random() < 0.7) await openAskedTrade(rule, HELD)
    const amount = random() < 0.5 ? 800 : random() < 0.5 ? 400 : 10
    if (random() > 0.2) return
    const hash = `0xswap${swaps.length}`
    const coin = { address: CHOG.token, symbol: 'CHOG' }
    const at = Date.now()
    const paid = { network: 'monad', accountId: open.id, payer: open.evmAddress, to: '', coin, amount }
    swaps.push({ ...paid, use: 'swap', id: hash, hash, at, end: { is: 'done', at } })
    // Both tabs may hear of it, or none.
    for (const _ of [1, 2]) if (random() < 0.6) await settle(open, swaps.slice(-1))
  }

  const removal = random() < 0.3 ? 40 : Infinity
  for (let pass = 0; pass < 80; pass++) {
    vi.setSystemTime(pass * 30_000)
    if (pass === removal) {
      present = accounts.slice(0, 1)
      for (const tab of tabs) await visit(tab, present[0])
    }
    price *= 1 + (random() - 0.5) * 0.1
    isDead = false
    await Promise.allSettled([...tabs.map(look), person(oneOf(tabs))])
  }
  // Afterwards the nodes answer, and nobody trades any more.
  isHonest = true
  for (const { evmAddress } of accounts)
    for (const { id } of await listRules(evmAddress)) await cancelRule(evmAddress, id)
  vi.setSystemTime(80 * 30_000 + DAY_MS * 2)
  for (const account of present) {
    await visit(tabs[0] as Tab, account)
    // The first pass tells of a trade whose end nobody saw, the next gives it up.
    for (const _ of ['tells', 'gives up']) await look(tabs[0] as Tab)
  }

  const landed = [...chain.values()].filter((trade) => trade.landed)
  const settling = new Set<string>()
  for (const { id: accountId, evmAddress } of present)
    for (const rule of await listRules(evmAddress)) {
      const { id, kind, maxFires, fires, state, holder, lastTxHash = '' } = rule
      const slots = landed.filter((trade) => trade.id === id).map(({ slot }) => slot)
      const sold = swaps
        .filter((one) => one.accountId === accountId && one.at <= (rule.lastFiredAt ?? 0))
        .reduce((sum, one) => sum + (one.amount ?? 0), 0)
      const isSettled = holder === 'wallet' && state.is === 'fired'
      const faults: Record<string, boolean> = {
        'has no end': !isFinished(rule),
        'ran too often': fires > maxFires,
        'tells of other trades than it made': holder === 'vault' && fires !== slots.length,
        'ran twice in a slot': kind === 'dca' && new Set(slots).size < slots.length,
        'was settled by another account':
          isSettled && !swaps.some((one) => one.hash === lastTxHash && one.accountId === accountId),
        'was settled by another rule’s trade': isSettled && settling.has(lastTxHash),
        'was settled by less than it asked for': isSettled && sold < (kind === 'stop' ? 720 : 360),
      }
      if (isSettled) settling.add(lastTxHash)
      for (const [fault, isThere] of Object.entries(faults))
        if (isThere) wrong.push(`${kind} of ${accountId} ${fault}`)
    }
  expect(wrong, `seed ${seed}`).toEqual([])
  return [landed.length, settling.size]
}

test('every rule ends once, truly, and under its own account', async ({ onTestFinished }) => {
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
  const ended = [0, 0]
  for (let seed = 0; seed < SEEDS; seed++)
    for (const [at, count] of (await play(seed, faults)).entries()) ended[at] = (ended[at] ?? 0) + count
  expect(Math.min(...ended)).toBeGreaterThan(SEEDS / 2)
})
