import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'

import { SWAP_LABEL } from '#swap/core/routeRun.ts'

import { earlierSwaps } from './routeCheck.ts'
import { saveRouteRun } from './routeRuns.ts'

test('an earlier swap is one of the same account', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')))
  const pair = { inSymbol: 'USDC', outSymbol: 'MON', toChainId: 'monad' }
  await saveRouteRun({
    id: 'one',
    accountId: 'mine',
    createdAt: Date.now(),
    provider: 'lifi',
    fromChainId: 'monad',
    legs: [{ label: SWAP_LABEL, status: 'error', hash: `0x${'12'.repeat(32)}`, unconfirmed: true }],
    swap: pair,
  })
  const earlier = (accountId: string) => earlierSwaps({ ...pair, fromChainId: 'monad', accountId })
  expect([(await earlier('mine')).length, (await earlier('other')).length]).toEqual([1, 0])
})
