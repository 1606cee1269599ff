// One market lies while every other tells the truth, with real routes and a real vault.

import { formatEther } from 'viem'
import { beforeAll, expect, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { runAutopilotAction } from '#orders/autopilot/runAutopilotAction.ts'
import { balanceOf, vaultWorld } from '#orders/autopilot/testing/vaultWorld.ts'
import { armRule } from '#orders/rules/armRule.ts'
import type { RuleFields } from '#orders/rules/core/orderRule.ts'
import { forgetRule } from '#orders/rules/ruleStore.ts'
import { testHost } from '#orders/testing/testRules.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { pricedAt } from '#world/market/pricedAt.ts'

import { autopilotExecutor } from './autopilotExecutor.ts'
import { engine } from './ordersEngine.ts'
import { tick } from './tick.ts'

const { world, armedVault } = vaultWorld(['routes'])
const WMON = {
  venue: 'spot',
  chainId: 'monad',
  token: tokenAddress('monad', 'WMON'),
  symbol: 'WMON',
  decimals: 18,
} as const

let lie: number | undefined
beforeAll(() => {
  useSettingsStore.setState(({ agent }) => ({ agent: { ...agent, autopilot: true } }))
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const answer = await world().fetch(url, init)
    if (lie === undefined || !url.includes('/dexscreener/tokens/')) return answer
    const pairs = (await answer.json()) as Parameters<typeof pricedAt>[0]
    return Response.json(pricedAt(pairs, 'WMON', lie))
  })
})

test.each<[RuleFields, lies: number[]]>([
  [{ kind: 'stop', trigger: 0.035, fraction: 0.5 }, [0.02, 0.02]],
  [{ kind: 'trailing', side: 'sell', trailPct: 10, mark: 0.04, fraction: 0.5 }, [0.02, 0.075, 0.075]],
])(
  '%o hits by no lie of one market, and in the first pass after a fall',
  async (fields, lies) => {
    const { owner, vault, main } = await armedVault('100')
    await world().fund('monad', vault, '1000', 'WMON')
    const inVault = async () => Number(formatEther(await balanceOf(vault, 'WMON')))
    const real = { ...engine, execute: autopilotExecutor((run) => runAutopilotAction(run, owner)) }
    const { host, told } = testHost(main, { account: owner.account })
    const rules = [
      await armRule(main, WMON, { ...fields, holder: 'vault' }),
      await armRule(main, WMON, { ...fields, holder: 'wallet' }),
    ]
    world().price('MON', 0.04)
    for (const price of [...lies, undefined]) {
      lie = price
      expect(await tick(real, host)).toMatchObject({ evaluated: 2, fired: 0, unpriced: 0 })
    }
    expect([await inVault(), told]).toEqual([1000, []])
    world().price('MON', 0.034)
    expect(await tick(real, host)).toMatchObject({ fired: 2, ran: 1, alerted: 1 })
    expect(await inVault()).toBe(500)
    for (const { owner: whose, id } of rules) await forgetRule(whose, id)
  },
  120_000,
)
