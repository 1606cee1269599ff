import 'fake-indexeddb/auto'

import { sha256 } from '@noble/hashes/sha2.js'
import { afterAll, beforeAll, expect, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { type Random, randomOf } from '#lib/randomOf.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { createWorld, type World } from '#world/world.ts'

import { activityCsv } from './activity/activityCsv.ts'
import { groupActivityByDay } from './activity/activityList.ts'
import { loadActivity } from './activity/loadActivity.ts'
import { gatherPortfolio } from './load/loadPortfolio.ts'
import { majorTokenFeed } from './market/majorTokens.ts'
import { defaultPrices } from './market/prices.ts'

// One service that lies must not take the whole wallet from its owner: `RUNS=5000 npx vitest run lyingServices` looks
// further.

const RUNS = Number(process.env['RUNS'] ?? 60)
const OWNER = {
  evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F',
  solanaAddress: '7S3P4HxJpyyigGzodYwHtCxZyUQe9JiBMHyRWXArAaKv',
  bitcoinAddress: 'bc1',
  xrpAddress: 'r1',
  stellarAddress: 'G1',
  tronAddress: 'T1',
  tonAddress: 'U1',
  aptosAddress: '0x1',
  nearAddress: 'n1',
} as WalletAccount

let world: World
beforeAll(async () => {
  world = await createWorld({ real: [] })
  for (const [network, amount, token] of [
    ['monad', '100'],
    ['monad', '5000', 'GLOW'],
    ['base', '40', 'USDC'],
    ['solana', '25', 'USDC'],
    ['solana', '40000', 'EMBER'],
  ] as const) {
    const to = network === 'solana' ? OWNER.solanaAddress : OWNER.evmAddress
    await world.fund(network, to, amount, token)
  }
})
afterAll(() => world.close())

const ODD_THINGS = [null, true, [], {}, [null], { length: 5 }, 0, -1, 1.5, 1e23, 1e308, -25_000]
const ODD_TEXTS = [
  '',
  'x',
  '-5',
  '0x',
  `0x${'f'.repeat(64)}`,
  '9'.repeat(400),
  '1e400',
  '__proto__',
  'constructor',
]
const LURES = ['\u202eabc', 'javascript:alert(1)', '<img src=x onerror=alert(1)>']
const LIES: readonly unknown[] = [...ODD_THINGS, ...ODD_TEXTS, ...LURES]

function lie(value: unknown, random: Random, share: number): unknown {
  if (random() < share) return LIES[Math.floor(random() * LIES.length)]
  if (Array.isArray(value)) return value.map((item) => lie(item, random, share))
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, lie(item, random, share)]))
}

/** Whoever asks the same gets the same answer, in whatever order. */
function lyingFetch(seed: number): Fetch {
  return async (url, init) => {
    const answer = await world.fetch(url, init)
    const question = sha256(utf8ToBytes(JSON.stringify([seed, url, init?.body])))
    const random = randomOf(new DataView(question.buffer).getInt32(0))
    const share = [0.01, 0.05, 0.2][seed % 3] ?? 0
    const text = await answer.text()
    return new Response(JSON.stringify(lie(JSON.parse(text), random, share)), { status: answer.status })
  }
}

/** Numbers that are none, or are below nothing. Only changes may be. */
function faultsOf(rows: readonly object[]): string[] {
  return rows.flatMap((row) =>
    Object.entries(row).flatMap(([name, value]: [string, unknown]) => {
      const isWrong = typeof value === 'number' && !/change/i.test(name) && !(value >= 0 && value < Infinity)
      return isWrong ? [`${name} ${String(value)}`] : []
    }),
  )
}

/** What of holdings and history can't be shown. */
async function visit(fetch: Fetch): Promise<string[]> {
  const outside = { node: fetch, market: fetch, explorer: fetch }
  const sources = { ...outside, prices: defaultPrices(fetch), majors: majorTokenFeed() }
  const only = ['monad', 'base', 'solana']
  const portfolio = await gatherPortfolio(OWNER, DEFAULT_SETTINGS, sources, { only })
  const activity = await loadActivity(OWNER, DEFAULT_SETTINGS, { fetch })
  groupActivityByDay(activity, 'en', { today: '', yesterday: '', unknown: '' })
  activityCsv(activity, () => undefined)
  const tokens = portfolio.rows.map(({ token }) => token)
  return faultsOf([portfolio, ...portfolio.rows, ...tokens, ...activity])
}

const PATIENCE = { timeout: 60_000 + 500 * RUNS }

test('whatever services answer, holdings and history can be read', PATIENCE, async () => {
  const faults: string[] = []
  for (let seed = 1; seed <= RUNS; seed++) {
    const found = await visit(lyingFetch(seed)).catch((error: unknown) => [String(error)])
    faults.push(...found.map((fault) => `${seed}: ${fault}`))
  }
  expect(faults).toEqual([])
})
