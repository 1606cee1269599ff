import 'fake-indexeddb/auto'

import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import type { Mailer } from '#messaging/Mailer.ts'
import type { syncStealth } from '#privacy/stealth/syncStealth.ts'

import { usePaymentsToMe } from './usePaymentsToMe.ts'

test('only a search that came to its end may say that nothing arrived', async () => {
  const mailer = { accountId: 'hd:w1:0', keyring: {} } as Mailer
  const until = (done: number): typeof syncStealth => {
    return async (_, onProgress) => {
      onProgress?.(done, 9)
      return []
    }
  }
  const search = vi
    .fn<typeof syncStealth>()
    .mockRejectedValueOnce(new Error('no node'))
    .mockImplementationOnce(until(3))
    .mockImplementationOnce(until(9))
  const { result } = renderHook(() => usePaymentsToMe(mailer, search))
  expect(result.current.state).toBe('running')
  await waitFor(() => expect(result.current.state).toBe('failed'))
  for (const state of ['partial', 'whole']) {
    act(() => result.current.look())
    await waitFor(() => expect(result.current.state).toBe(state))
  }
  expect(result.current.balances).toEqual([])
})
