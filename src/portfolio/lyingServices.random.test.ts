/*
 * Feeds falsified service answers, one seed per round, to the code that reads holdings, history,
 * NFTs and balances on other chains, and checks that the results can still be shown. It doesn't
 * ask whether amounts are true, only whether numbers are finite and not negative, and whether NFT
 * names and pictures have an acceptable form. `faultsOf` judges the numbers for the first and the
 * last test, which gather their faults over all seeds before they fail.
 */
import 'fake-indexeddb/auto'

import { afterAll, beforeAll, expect, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { lyingFetch } from '#lib/testing/lyingFetch.ts'
import { createWorld, type World } from '#world/world.ts'

import { activityCsv } from './activity/activityCsv.ts'
import { groupActivityByDay } from './activity/activityList.ts'
import { loadActivity } from './activity/loadActivity.ts'
import { loadExternalHoldings } from './external/loadExternalHoldings.ts'
import { externalWallet } from './testing/externalWallet.ts'
import { gatherPortfolio } from './load/loadPortfolio.ts'
import { majorTokenFeed } from './market/majorTokens.ts'
import { defaultPrices } from './market/prices.ts'
import { splitSpamNfts } from './nfts/core/spamNfts.ts'
import { fetchAllNfts } from './nfts/fetchAllNfts.ts'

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

/** Numbers that are none, or are below nothing. Only changes may be. */
function faultsOf(rows: readonly object[]): string[] {
  return rows.flatMap((row) =>
    Object.entries(row).flatMap(([name, value]: [string, unknown]) => {
      // The comparison is negated so that NaN is caught too: NaN >= 0 is false, and so the value
      // is wrong. Changes may be negative and are skipped by name.
      const isWrong = typeof value === 'number' && !/change/i.test(name) && !(value >= 0 && value < Infinity)
      return isWrong ? [`${name} ${String(value)}`] : []
    }),
  )
}

/** What of holdings and history can't be shown. */
async function visit(fetch: Fetch): Promise<string[]> {
  // Every source gets the same lying fetch, so falsehoods can meet in one load.
  const outside = { node: fetch, market: fetch, explorer: fetch }
  const sources = { ...outside, prices: defaultPrices(fetch), majors: majorTokenFeed() }
  const only = ['monad', 'base', 'solana']
  const portfolio = await gatherPortfolio(OWNER, DEFAULT_SETTINGS, sources, { only })
  const activity = await loadActivity(OWNER, DEFAULT_SETTINGS, { fetch })
  // The results are thrown away. Grouping and export only have to get through the entries without
  // throwing.
  groupActivityByDay(activity, 'en', { today: '', yesterday: '', unknown: '' })
  activityCsv(activity, () => undefined)
  const tokens = portfolio.rows.map(({ token }) => token)
  // `faultsOf` looks at the direct fields of an object and doesn't descend, so the portfolio, its
  // rows and their tokens are each handed over.
  return faultsOf([portfolio, ...portfolio.rows, ...tokens, ...activity])
}

/**
 * With 60 rounds that is 60 + 30 = 90 seconds.
 */
const PATIENCE = { timeout: 60_000 + 500 * RUNS }

test('whatever services answer, holdings and history can be read', PATIENCE, async () => {
  const faults: string[] = []
  for (let seed = 1; seed <= RUNS; seed++) {
    // An exception becomes a fault with its seed, so the remaining seeds still run.
    const found = await visit(lyingFetch(world.fetch, seed)).catch((error: unknown) => [String(error)])
    faults.push(...found.map((fault) => `${seed}: ${fault}`))
  }
  expect(faults).toEqual([])
})

test('whatever the indexers answer, NFTs have texts and safe pictures', PATIENCE, async () => {
  const own = await createWorld({ real: [], with: ['nfts'] })
  const { giveEvm, giveSolana, giveBitcoin } = own.feature('nfts')
  giveEvm(OWNER.evmAddress)
  giveSolana(OWNER.solanaAddress)
  giveBitcoin(OWNER.bitcoinAddress)
  for (let seed = 1; seed <= RUNS; seed++) {
    // Nothing is caught here: a fetch that throws fails the test at that seed.
    const { items } = await fetchAllNfts(OWNER, 'key', [], lyingFetch(own.fetch, seed))
    for (const { name, image } of splitSpamNfts(items).shown) {
      // With the u flag an emoji outside the basic plane counts as one character and not two. The
      // dot matches no line break, so a name has to be a single line and can't be empty.
      expect(name).toMatch(/^.{1,140}$/u)
      // An NFT without a picture passes through the fallback. One with a picture needs https, or
      // http on localhost.
      expect(image ?? 'https://').toMatch(/^(https:\/\/|http:\/\/localhost)/)
    }
  }
  own.close()
})

test('whatever the other chains answer, their holdings can be read', PATIENCE, async () => {
  const { world: own, load, fundEverything } = await externalWallet()
  await fundEverything()
  const faults: string[] = []
  for (let seed = 1; seed <= RUNS; seed++) {
    // As with the NFTs, a load that throws ends the test at once; only wrong numbers are
    // collected.
    const holdings = await loadExternalHoldings({ ...load, fetch: lyingFetch(own.fetch, seed) })
    faults.push(...faultsOf(holdings).map((fault) => `${seed}: ${fault}`))
  }
  // A lie may name an asset that the world doesn't have.
  own.problems.length = 0
  expect(faults).toEqual([])
})
