import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { pause } from '#lib/pause.ts'

import { holdModal, isModalOpen, pollUnlessModal, whenNoModal } from './modalHolds.ts'
import { cleanSendPrefill, useSendRequestStore } from './sendRequest.ts'
import { isSheetBusy, useBusyClose } from './useBusyClose.ts'
import { useModalHold } from './useModalHold.ts'

afterEach(cleanup)

test('background work waits until the last hold ends, however often one is released', async () => {
  const first = holdModal()
  const second = holdModal()
  const ready = vi.fn<() => void>()
  const waiting = whenNoModal().then(ready)
  first()
  first()
  await Promise.resolve()
  expect(ready).not.toHaveBeenCalled()
  expect(pollUnlessModal(9)({ observers: [] })).toBe(false)
  second()
  await waiting
  expect(ready).toHaveBeenCalledOnce()
  expect(pollUnlessModal(9)({ observers: [] })).toBe(9)
})

test('background work goes on waiting when one screen takes over from another', async () => {
  const { rerender, unmount } = renderHook(({ step }) => useStepHold(step), { initialProps: { step: 1 } })
  const ready = vi.fn<() => void>()
  const waiting = whenNoModal().then(ready)
  rerender({ step: 2 })
  await pause(5)
  expect(ready).not.toHaveBeenCalled()
  unmount()
  await waiting
})

/** Two holds of which one ends as the other begins. */
function useStepHold(step: number): void {
  useModalHold(step === 1)
  useModalHold(step === 2)
}

test('a sheet at work holds the page and can’t be closed', () => {
  const close = vi.fn<() => void>()
  const { result, rerender, unmount } = renderHook(({ busy }) => useBusyClose(close, busy), {
    initialProps: { busy: true },
  })
  result.current()
  expect(close).not.toHaveBeenCalled()
  expect([isSheetBusy(), isModalOpen()]).toEqual([true, true])
  rerender({ busy: false })
  expect([isSheetBusy(), isModalOpen()]).toEqual([false, false])
  result.current()
  expect(close).toHaveBeenCalledOnce()
  rerender({ busy: true })
  unmount()
  expect(isSheetBusy()).toBe(false)
})

test('a send request takes the place of the other one, and blanks fall out of a prefill', () => {
  const { openMainSend, openPqSend, clear } = useSendRequestStore.getState()
  openPqSend({ to: 'mira' })
  openMainSend({ amount: '5' })
  expect(useSendRequestStore.getState()).toMatchObject({ mainSend: { amount: '5' }, pqSend: null })
  clear()
  expect(cleanSendPrefill({ to: ' mira ', amount: '  ' })).toEqual({ to: 'mira' })
})
