import { parseEther } from 'viem'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'

import { clearSponsorHealthCache, gaslessStatus } from './gaslessStatus.ts'

const mon = (amount: string) => String(parseEther(amount))
const RICH = { ok: true, balanceWei: mon('50') }

beforeEach(clearSponsorHealthCache)

test.each([
  [RICH, 200, undefined],
  [{ ...RICH, dailyCapWei: '0', spentTodayWei: '5' }, 200, undefined],
  [{ ...RICH, dailyCapWei: '5', spentTodayWei: '5' }, 200, "Today's sponsorship budget is used up"],
  [{ ok: true, balanceWei: mon('10.1') }, 200, 'Sponsor is low on funds'],
  [{ ok: true, balanceWei: mon('10.1'), spendableWei: mon('0.2') }, 200, undefined],
  [{ ...RICH, canSponsor: false }, 200, 'Sponsor is low on funds'],
  [{ ...RICH, ok: 'yes' }, 200, 'Sponsor is offline'],
  [RICH, 503, 'Sponsor is offline'],
  [{ ...RICH, balanceWei: '1.5' }, 200, 'Sponsor unreachable'],
])('%j with status %s', async (health, status, reason) => {
  const answer = await gaslessStatus('monad', async () => Response.json(health, { status }))
  expect(answer).toMatchObject(reason ? { available: false, reason } : { available: true })
})

test.each([
  ['an answer holds for a minute', async () => Response.json(RICH), 60_000],
  ['a lost request is made again soon', () => Promise.reject(new TypeError('fetch failed')), 10_000],
])('%s, and no other network is asked about', async (_, answer, holdsMs) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const fetch = vi.fn<typeof globalThis.fetch>(answer)
  for (const chain of ['base', 'monad', 'monad']) await gaslessStatus(chain, fetch)
  vi.advanceTimersByTime(holdsMs - 1)
  await gaslessStatus('monad', fetch)
  expect(fetch).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(1)
  await gaslessStatus('monad', fetch)
  expect(fetch).toHaveBeenCalledTimes(2)
})
