import { afterEach, expect, test, vi } from 'vitest'

import { marketPriceOf } from './marketPriceOf.ts'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const answer = { monero: { usd: 400 } }
const markets = [{ id: 'ethereum', current_price: 3000 }]

test.each([
  ['XMR', 400],
  ['ETH', 3000],
])(
  '%s has its price of lately while the service refuses, and a review doesn’t wait for one that is silent',
  async (code, price) => {
    vi.useFakeTimers()
    const serve = (reply: () => Promise<Response>) => vi.stubGlobal('fetch', reply)
    const ask = async () => {
      let told: number | null | undefined
      void marketPriceOf(code).then((price) => (told = price))
      await vi.advanceTimersByTimeAsync(4000)
      return told
    }
    serve(() => new Promise(() => undefined))
    expect(await ask()).toBeNull()
    vi.stubGlobal('fetch', async (url: string) => Response.json(url.includes('/markets') ? markets : answer))
    expect(await ask()).toBe(price)
    vi.advanceTimersByTime(120_000)
    serve(async () => Response.json({}, { status: 429 }))
    expect(await ask()).toBe(price)
    vi.advanceTimersByTime(3_600_000)
    expect(await ask()).toBeNull()
  },
)
