import 'fake-indexeddb/auto'

import { act, render, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'

import { assertOnce } from '#chains/once.ts'
import { addPayment, type NewPayment } from '#chains/payments.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { announceBroadcast } from '#lib/outcome.ts'
import { pause } from '#lib/pause.ts'

import { repeatedPayment } from './repeatedPayment.ts'
import { useRepeat } from './useRepeat.tsx'

const DOGE: Omit<NewPayment, 'to'> = {
  network: 'dogecoin',
  accountId: 'a',
  payer: 'DMe',
  coin: { address: 'native', symbol: 'DOGE' },
  amount: 5,
}

test.each([
  ['was closed before it could show the end', true, 'arrived'],
  ['showed that it arrived', false, undefined],
])('a payment whose screen %s', async (_, isClosed, repeats) => {
  const payment = { ...DOGE, to: String(isClosed), once: 'pay' }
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

test('what another tab has paid and shown since this screen opened takes a tick, what this one has paid doesn’t', async () => {
  const payment = { ...DOGE, to: 'tabs' }
  const [here, there] = [0, 1].map(() => renderHook(() => useRepeat(() => undefined)).result)
  await pause(5)
  const pay = (tab: typeof here, hash: string) =>
    tab?.current.pay(payment, undefined, async (onProgress) => {
      await announceBroadcast(onProgress, hash)
      return { is: 'done', hash }
    })
  expect(await pay(there, 'first')).toMatchObject({ is: 'done' })
  expect(await pay(here, 'second')).toMatchObject({ is: 'unsent' })
  for (const tab of [here, there]) await act(async () => tab?.current.look(payment))
  expect([here, there].map((tab) => tab?.current.reviewed<{ missing?: string }>({}).missing)).toEqual([
    'Check the earlier payment, then tick the box.',
    undefined,
  ])
  expect(await pay(here, 'second')).toMatchObject({ is: 'done' })
})

test.each([
  ['payment', {}, 'and nobody can tell whether it arrived'],
  ['swap', { use: 'swap' }, 'and nobody can tell whether it went through'],
] as const)('a %s that no network can tell of any more isn’t called open', async (what, use, said) => {
  const payment = { ...DOGE, ...use, network: 'monad', to: what }
  const hash = `late ${what}`
  await addPayment({ ...payment, id: hash, hash, isOperation: true, at: Date.now() - 2 * 3_600_000 })
  const { result } = renderHook(() => useRepeat(() => undefined))
  await act(async () => result.current.look(payment))
  const { children } = result.current.reviewed<{ children?: ReactNode }>({})
  expect(render(children).container.textContent).toContain(said)
})
