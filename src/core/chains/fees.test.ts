import { beforeEach, expect, test, vi } from 'vitest'

import { fees } from '#config/deployment/fees.ts'

beforeEach(() => vi.resetModules())

test.each([
  { emptied: {}, armed: true, fee: 4n },
  { emptied: { evm: '' }, armed: false, fee: 0n },
  { emptied: { solana: '' }, armed: false, fee: 4n },
])('an empty fee recipient switches its fee off: $emptied', async ({ emptied, armed, fee }) => {
  vi.doMock('#config/deployment/fees.ts', () => ({ fees: { ...fees, ...emptied } }))
  const { evmFeeOf, feesArmed } = await import('./fees.ts')
  expect([feesArmed(), evmFeeOf(1000n)]).toEqual([armed, fee])
})
