/*
 * Checks that one wrong node can neither change what a price means nor hide a market, on the
 * current and the legacy protocol alike. The stubbed fetch rewrites the answers of the first Monad
 * node only, through `broken`, which the later tests replace for their own duration.
 */
import 'fake-indexeddb/auto'

import { afterAll, expect, onTestFinished, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { activeChain } from '#chains/activeChain.ts'
import { KURU2_MARKETS, type Kuru2MarketDef } from '#portfolio/kuru/core/kuru2Markets.ts'
import { getKuru2Market } from '#portfolio/kuru/getKuru2Market.ts'
import { createWorld } from '#world/world.ts'

import { getKuru2Markets } from './current/kuru2Reads.ts'
import { loadKuruMarkets } from './legacy/kuruReads.ts'

const world = await createWorld({ with: ['kuru', 'kuruLegacy'] })
afterAll(() => world.close())
useSettingsStore.setState({ rpcOverrides: {} })
const [first = ''] = activeChain('monad').rpcs

/**
 * A number as the ABI encodes it, 32 bytes in hex: 255 becomes 62 zeros and then ff.
 */
const word = (value: number) => value.toString(16).padStart(64, '0')

/** One node says that a price of MON has seven decimals instead of eight. */
const sevenDecimals = (answer: string) => answer.replaceAll(word(1e8), word(1e7))
let broken = sevenDecimals
vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
  const answer = await world.fetch(url, init)
  return url.startsWith(first) ? new Response(broken(await answer.text()), answer) : answer
})

const isMon = ({ id }: { id: string }) => id === 'mon-usdc'
const PROTOCOLS = {
  current: async () =>
    (await getKuru2Market(KURU2_MARKETS.find(isMon) as Kuru2MarketDef)).params.pricePrecision,
  earlier: async () => (await loadKuruMarkets()).find(isMon)?.params.pricePrecision,
}

test.each(['current', 'earlier'] as const)(
  'on the %s protocol no single node says what a price means',
  async (protocol) => {
    // This is 1e8; believing the first node would give 1e7 and make each price ten times too high.
    expect(await PROTOCOLS[protocol]()).toBe(100_000_000n)
  },
)

test.each([
  ['gives nothing', { result: '0x' }],
  ['reverts', { error: { code: 3, message: 'execution reverted' } }],
])('one node that %s hides no book', async (_, answered) => {
  // The request's id is kept, so the reply still belongs to its call and only its content is
  // wrong.
  broken = (answer) => {
    const { id } = JSON.parse(answer) as { id: number }
    return JSON.stringify({ jsonrpc: '2.0', id, ...answered })
  }
  // Runs after a failed test too, so the next case starts from the same lie.
  onTestFinished(() => void (broken = sevenDecimals))
  expect((await getKuru2Markets()).map(({ bestBid }) => bestBid > 0)).not.toContain(false)
  expect(await loadKuruMarkets()).not.toEqual([])
})
