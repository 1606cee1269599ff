import 'fake-indexeddb/auto'

import { pause } from '#lib/pause.ts'
import { type Engine, tick } from '#orders/engine/tick.ts'
import { armRule } from '#orders/rules/armRule.ts'
import { CHOG, testHost } from '#orders/testing/testRules.ts'

import { ratio } from './ratio.ts'

const CHAINS = ['monad', 'base', 'ethereum', 'arbitrum']
const TOKENS = 40

export async function bench() {
  const asked: string[] = []
  const prices: ReturnType<Engine['pricesNow']> = {
    getPrices: async (_, tokens) => {
      asked.push(...tokens)
      await pause(200)
      return new Map(tokens.map((token) => [token, 2]))
    },
  }
  const engine: Engine = {
    pricesNow: () => prices,
    otherPricesNow: () => prices,
    quotePrice: async () => undefined,
    execute: () => Promise.reject(new Error('A quiet pass runs nothing.')),
    lookUp: async () => 'unknown',
  }
  const passOver = async (owner: string, rules: number) => {
    for (let at = 0; at < rules; at++) {
      const subject = { ...CHOG, chainId: CHAINS[at % CHAINS.length] ?? '', token: `0x${at % TOKENS}` }
      await armRule(owner, subject, { kind: 'stop', trigger: 1, fraction: 1 })
    }
    return () => tick(engine, testHost(owner).host)
  }
  const [hundred, one] = [await passOver('0xa', 100), await passOver('0xb', 1)]
  await hundred()
  return {
    'Prices asked in a pass over 100 rules, for each token that they watch (1)': asked.length / TOKENS,
    'A quiet pass over 100 rules against a pass over one (at most 1.2)': await ratio(hundred, one, 5),
  }
}
