import { afterEach, expect, test, vi } from 'vitest'

import { marketPriceOf } from './marketPriceOf.ts'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('while the market refuses from the start, the catalogue of NEAR Intents tells', async () => {
  const listed = {
    assetId: 'nep141:btc.omft.near',
    blockchain: 'btc',
    symbol: 'BTC',
    decimals: 8,
    price: 90_000,
  }
  vi.stubGlobal('fetch', async (url: string) =>
    url.includes('/tokens') ? Response.json([listed]) : Response.json({}, { status: 429 }),
  )
  expect(await marketPriceOf('BTC')).toBe(90_000)
})

const answer = { monero: { usd: 400 } }
const markets = [{ id: 'ethereum', current_price: 3000 }]

test.each([
  ['XMR', 400],
  ['ETH', 3000],
])(
  '%s has its price of lately while the service refuses or is silent, and no review waits for it',
  async (code, price) => {
    vi.useFakeTimers()
    const serve = (reply: () => Promise<Response>) => vi.stubGlobal('fetch', reply)
    const ask = async () => {
      let told: number | null | undefined
      void marketPriceOf(code).then((price) => (told = price))
      await vi.advanceTimersByTimeAsync(7000)
      return told
    }
    const silence = () => new Promise<never>(() => undefined)
    serve(silence)
    expect(await ask()).toBeNull()
    vi.stubGlobal('fetch', async (url: string) => Response.json(url.includes('/markets') ? markets : answer))
    expect(await ask()).toBe(price)
    for (const reply of [async () => Response.json({}, { status: 429 }), silence]) {
      vi.advanceTimersByTime(120_000)
      serve(reply)
      expect(await ask()).toBe(price)
    }
    vi.advanceTimersByTime(3_600_000)
    expect(await ask()).toBeNull()
  },
)
