// Rules of every kind hit at one price and trade at another, with real routes and a real vault. Balances are the judge.

import { formatUnits } from 'viem'
import { beforeAll, expect, test } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { randomOf } from '#lib/randomOf.ts'
import { runAutopilotAction } from '#orders/autopilot/runAutopilotAction.ts'
import { balanceOf, vaultWorld } from '#orders/autopilot/testing/vaultWorld.ts'
import { armRule } from '#orders/rules/armRule.ts'
import { isBuy, type RuleFields } from '#orders/rules/core/orderRule.ts'
import { worstPrice } from '#orders/rules/core/ruleAction.ts'
import { cancelRule, listRules } from '#orders/rules/ruleStore.ts'
import { testHost } from '#orders/testing/testRules.ts'
import { tokenAddress } from '#world/evm/tokens.ts'

import { autopilotExecutor } from './autopilotExecutor.ts'
import { quotePrice } from './quotePrice.ts'
import { type Engine, tick } from './tick.ts'

const SEEDS = Number(process.env['RUNS'] ?? 3)
const LARGEST_LOSS = 0.03
const { world, armedVault } = vaultWorld(['routes'])
const WMON = {
  venue: 'spot',
  chainId: 'monad',
  token: tokenAddress('monad', 'WMON'),
  symbol: 'WMON',
  decimals: 18,
  pay: 'USDC',
} as const

/** Each with the price that it hits at. */
const RULES: readonly (readonly [RuleFields, hit: number])[] = [
  [{ kind: 'stop', trigger: 0.035, fraction: 0.5 }, 0.034],
  [{ kind: 'take_profit', trigger: 0.05, fraction: 0.25 }, 0.051],
  [{ kind: 'oco', takeProfit: 0.05, stopLoss: 0.03, fraction: 0.5 }, 0.05],
  [{ kind: 'trailing', side: 'sell', trailPct: 10, mark: 0.04, fraction: 0.5 }, 0.036],
  [{ kind: 'trailing', side: 'buy', trailPct: 10, mark: 0.04, fraction: 1, amount: 5 }, 0.044],
  [{ kind: 'limit', side: 'buy', trigger: 0.035, amount: 5 }, 0.034],
  [{ kind: 'limit', side: 'sell', trigger: 0.05, amount: 100 }, 0.05],
  [{ kind: 'dca', amount: 5, intervalMs: 300_000, nextRunAt: 0 }, 0.04],
]

beforeAll(() => {
  useSettingsStore.setState(({ agent }) => ({ agent: { ...agent, autopilot: true } }))
})

test('no rule trades other coins, more of them or at a worse price than it said', async () => {
  const { owner, vault, main } = await armedVault('100')
  await Promise.all([
    world().fund('monad', vault, '2000', 'WMON'),
    world().fund('monad', vault, '500', 'USDC'),
    world().fund('monad', main, '800', 'WMON'),
    world().fund('monad', main, '800', 'USDC'),
  ])
  const held = async (who: string) =>
    Promise.all([balanceOf(who, 'WMON'), balanceOf(who, 'USDC')]).then(([wmon, usdc]) => ({
      wmon: Number(formatUnits(wmon, 18)),
      usdc: Number(formatUnits(usdc, 6)),
    }))
  const { host } = testHost(main, { account: owner.account })
  const ended = { traded: 0, waited: 0 }

  for (let seed = 0; seed < SEEDS; seed++) {
    const random = randomOf(seed)
    for (const [fields, hit] of RULES) {
      const now = hit * (0.6 + random() * 0.9)
      const prices = { getPrices: async () => new Map([[WMON.token.toLowerCase(), hit]]) }
      const engine: Engine = {
        pricesNow: () => prices,
        otherPricesNow: () => prices,
        quotePrice,
        execute: autopilotExecutor((run) => runAutopilotAction(run, owner)),
        lookUp: async () => 'unknown',
      }
      const { id } = await armRule(main, WMON, { ...fields, holder: 'vault' })
      const before = await held(vault)
      world().price('MON', now)
      await tick(engine, host)
      const after = await held(vault)
      const rule = (await listRules(main)).find((one) => one.id === id)
      if (!rule) throw new Error('The rule is gone.')

      const name = `seed ${seed}: ${JSON.stringify(fields)} at ${now}`
      const [sold, got] = [before.wmon - after.wmon, after.usdc - before.usdc]
      const limit = worstPrice(rule, hit === 0.05 ? 'take_profit' : 'stop')
      const isNear = (one: number, other: number) => Math.abs(one - other) < 1e-5
      const most = Math.min(limit ?? Infinity, now / (1 - LARGEST_LOSS)) * 1.0001
      const least = Math.max(limit ?? 0, now * (1 - LARGEST_LOSS)) * 0.9999
      const promised = 'fraction' in rule ? before.wmon * rule.fraction : 100
      const kept =
        rule.fires === 0
          ? sold === 0 && got === 0
          : isBuy(rule)
            ? isNear(-got, 5) && got / sold < most
            : isNear(sold, promised) && got / sold > least
      ended[rule.fires === 0 ? 'waited' : 'traded']++
      expect({ name, sold, got, kept }).toMatchObject({ kept: true })
      await cancelRule(main, id)
    }
  }
  expect(await held(main)).toEqual({ wmon: 800, usdc: 800 })
  expect(Math.min(ended.traded, ended.waited)).toBeGreaterThan(SEEDS)
}, 240_000)
