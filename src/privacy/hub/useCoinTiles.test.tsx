/*
 * Checks that the send tile is disabled, with the fitting reason, for balances that are missing,
 * unanswered, old or empty.
 */
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'

import { useCoinTiles } from './useCoinTiles.ts'

/**
 * An empty but freshly read balance; a case changes only what it is about.
 */
const holding = (changed: Partial<ExternalHolding>): ExternalHolding => ({
  symbol: 'XMR',
  name: 'Monero',
  amount: 0,
  usd: null,
  change24h: null,
  ...changed,
})

test.each([
  ['before it was read', undefined, 'Waits for a fresh balance'],
  ['when nobody answers', holding({ amount: null }), 'Waits for a fresh balance'],
  ['when it is old', holding({ amount: 1, stale: true }), 'Waits for a fresh balance'],
  ['when it is empty', holding({ amount: 0 }), 'Nothing to send yet'],
])('a balance can’t be sent %s, and the tile says why', (_, held, why) => {
  // The caller's own note is empty here, so the expected text can only come from the hook.
  const tile = { note: '', onClick: () => undefined }
  const { result } = renderHook(() => useCoinTiles('XMR', held, { receive: tile, send: tile }))
  expect(result.current.send).toMatchObject({ disabled: true, note: why })
})
