import 'fake-indexeddb/auto'

import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import { assertOnce } from '#chains/once.ts'
import type { NewPayment } from '#chains/payments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { announceBroadcast } from '#lib/outcome.ts'

import { repeatedPayment } from './repeatedPayment.ts'
import { useRepeat } from './useRepeat.tsx'

test.each([
  ['was closed before it could show the end', true, 'arrived'],
  ['showed that it arrived', false, undefined],
])('a payment whose screen %s', async (_, isClosed, repeats) => {
  const payment: NewPayment = {
    network: 'dogecoin',
    accountId: 'a',
    payer: 'DMe',
    to: String(isClosed),
    coin: { address: 'native', symbol: 'DOGE' },
    amount: 5,
    once: 'pay',
  }
  const { result, unmount } = renderHook(() => useRepeat(() => undefined))
  await result.current.pay(payment, undefined, async (onProgress) => {
    await announceBroadcast(onProgress, `hash ${isClosed}`)
    if (isClosed) unmount()
    return { is: 'done', hash: `hash ${isClosed}` }
  })
  expect((await repeatedPayment(payment))?.is).toBe(repeats)
  // Anything else may follow.
  await assertOnce({ id: 'dogecoin' } as ChainDescriptor, 'DMe', 'pay')
})
