/*
 * Plays seeded rounds of three loads in which nodes, markets and explorers fail, dawdle or lie at
 * random, and compares each picture with what was really funded. The result of a load is
 * `previous` for the next, so a wrong balance that slips in once can also show up later. Two
 * checks complement each other: `liesIn` finds too much, `silentGapsOf` finds what is absent
 * without a notice. Faults are collected as seed and load, such as "7.2: no base USDC", and judged
 * together at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'
import { type Random, randomOf } from '#lib/randomOf.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { majorTokenFeed } from '#portfolio/market/majorTokens.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'
import { createWorld, type World } from '#world/world.ts'

import { gatherPortfolio } from './loadPortfolio.ts'

// Nodes and markets that fail or come late, explorers that lie as well: `RUNS=5000 npx vitest run total.random` looks
// further.

const RUNS = Number(process.env['RUNS'] ?? 12)
const LOADS = 3
const OWNER = {
  evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F',
  solanaAddress: '7S3P4HxJpyyigGzodYwHtCxZyUQe9JiBMHyRWXArAaKv',
}
const ONLY = ['monad', 'base', 'celo', 'solana']
const CELO_AS_TOKEN = '0x471EcE3750Da237f93B8E339c536989b8978a438'

/** Network, amount, token, and what one is worth. WBTC on Monad is known to explorers only. */
const HELD = [
  ['monad', 100, 'MON', 0.05],
  ['monad', 0.004, 'WBTC', 100_000],
  ['monad', 3, 'NVDAx', 150],
  ['base', 0.5, 'ETH', 3000],
  ['base', 40, 'USDC', 1],
  ['celo', 70, 'CELO', 0.5],
  ['solana', 3, 'SOL', 200],
  ['solana', 25, 'USDC', 1],
] as const
/**
 * 5 + 400 + 450 + 1500 + 40 + 35 + 600 + 25, which is 3055 dollars.
 */
const WORTH = HELD.reduce((sum, [, amount, , usd]) => sum + amount * usd, 0)
const nameOf = (chainId: string, symbol: string) => `${chainId} ${symbol}`
const AMOUNTS = new Map<string, number>(
  HELD.map(([chainId, amount, symbol]) => [nameOf(chainId, symbol), amount]),
)

let world: World
beforeAll(async () => {
  world = await createWorld({ real: [] })
  for (const [network, amount, symbol, usd] of HELD) {
    const to = network === 'solana' ? OWNER.solanaAddress : OWNER.evmAddress
    const isCoin = ['MON', 'ETH', 'CELO', 'SOL'].includes(symbol)
    await world.fund(network, to, String(amount), ...(isCoin ? [] : [symbol]))
    // The stock token is worth what the share is, so its price is set under the symbol of the
    // share.
    world.price(symbol === 'NVDAx' ? 'NVDA' : symbol, usd)
  }
})
afterAll(() => world.close())

function failing(random: Random, share: number): Fetch {
  // All sources of a round draw from the same `random`, so which request gets which draw also
  // depends on the order in which requests arrive.
  return async (url, init) => {
    if (random() < 0.3) await pause(random() * 40)
    if (random() < share) return new Response('', { status: random() < 0.5 ? 503 : 429 })
    return world.fetch(url, init)
  }
}

/** Adds tokens that nobody has, and tells wrong balances and decimals of those that are there. */
function lying(random: Random, honest: Fetch): Fetch {
  return async (url, init) => {
    const answer = await honest(url, init)
    const told: unknown = answer.ok ? await answer.json() : undefined
    // Only lists are falsified. Anything else that was read is packed into a new Response, since
    // its body is used up by now; a failed answer was never read and passes as it is.
    if (!Array.isArray(told)) return told === undefined ? answer : Response.json(told)
    const token = { type: 'ERC-20', symbol: 'USDC', decimals: '6' }
    // Both call themselves USDC. If one became a row with a balance on Celo, it would be a "celo
    // USDC", which HELD doesn't have, and `liesIn` would report it.
    const made = [CELO_AS_TOKEN, `0x${'ab'.repeat(20)}`].map((address) => ({
      token: { ...token, address_hash: address },
    }))
    const items = [...(told as { token: object }[]), ...made].map((item) => ({
      token: { ...item.token, decimals: String(Math.floor(random() * 30)) },
      value: `7${'0'.repeat(Math.floor(random() * 60))}`,
    }))
    return Response.json(items)
  }
}

/** What a picture says that isn't so. */
function liesIn({ rows, totalUsd }: Portfolio): string[] {
  // What isn't in AMOUNTS counts as 0, so a row for it is a lie as soon as it shows any balance.
  // Too small an amount is no lie here. The total gets a tiny margin because sums of fractions are
  // rounded.
  const wrong = rows
    .filter(({ chainId, token, ui }) => ui > (AMOUNTS.get(nameOf(chainId, token.symbol)) ?? 0))
    .map(({ chainId, token, ui }) => `${ui} ${nameOf(chainId, token.symbol)}`)
  return [...wrong, ...(totalUsd > WORTH * (1 + 1e-9) ? [`$${totalUsd} of $${WORTH}`] : [])]
}

/** What is missing and not spoken of. */
function silentGapsOf({ rows, chainErrors, unsearched = [] }: Portfolio): string[] {
  // A notice covers its whole network: with "monad" in `unsearched`, neither WBTC nor MON is
  // missed there.
  const spokenOf = new Set([...chainErrors.map(({ chainId }) => chainId), ...unsearched])
  const shown = new Set(rows.map(({ chainId, token }) => nameOf(chainId, token.symbol)))
  return HELD.filter(([chainId]) => !spokenOf.has(chainId))
    .map(([chainId, , symbol]) => nameOf(chainId, symbol))
    .filter((name) => !shown.has(name))
    .map((name) => `no ${name}`)
}

test(
  'no total is higher than what is there, and nothing is missing without a word',
  { timeout: 60_000 + 3000 * RUNS },
  async () => {
    const faults: string[] = []
    for (let seed = 1; seed <= RUNS; seed++) {
      const random = randomOf(seed)
      let previous: Portfolio | undefined
      for (let load = 1; load <= LOADS; load++) {
        const market = failing(random, random())
        // Markets and explorers may fail up to every time, nodes in at most 70% of requests.
        const sources = {
          node: failing(random, random() * 0.7),
          market,
          explorer: lying(random, failing(random, random())),
          prices: defaultPrices(market),
          majors: majorTokenFeed(),
        }
        const note = (found: readonly string[]) =>
          faults.push(...found.map((one) => `${seed}.${load}: ${one}`))
        previous = await gatherPortfolio(OWNER, DEFAULT_SETTINGS, sources, {
          only: ONLY,
          previous,
          // Pictures on the way may be incomplete, so they are checked for lies only. Gaps count
          // once the load is done.
          onProgress: (picture) => note(liesIn(picture)),
        })
        note([...liesIn(previous), ...silentGapsOf(previous)])
      }
    }
    expect(faults).toEqual([])
  },
)
