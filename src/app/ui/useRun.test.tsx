import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { useRun } from './useRun.ts'

afterEach(cleanup)

test('two presses in the same instant start one run, and the next one may start after it', async () => {
  const told: string[] = []
  const { result } = renderHook(() =>
    useRun<string>({ onStart: () => told.push('start'), onSuccess: (text) => void told.push(text) }),
  )
  let resolve = (_text: string) => {}
  const promise = new Promise<string>((done) => (resolve = done))
  let runs: Promise<unknown> = Promise.resolve()
  act(() => {
    const operation = () => promise
    runs = Promise.all([result.current.run(operation), result.current.run(operation)])
  })
  expect(result.current.busy).toBe(true)
  await act(async () => {
    resolve('sent')
    await runs
  })
  expect(told).toEqual(['start', 'sent'])
  expect(result.current.busy).toBe(false)
  await act(() => result.current.run(() => Promise.resolve('again')))
  expect(told).toEqual(['start', 'sent', 'start', 'again'])
})

test('a failure goes to onError, else to whoever called run', async () => {
  const broken = () => Promise.reject(new Error('no answer'))
  const caught: unknown[] = []
  const handled = renderHook(() => useRun({ onError: (error) => void caught.push(error) }))
  await act(() => handled.result.current.run(broken))
  expect(caught).toEqual([new Error('no answer')])

  const open = renderHook(() => useRun())
  await act(() => expect(open.result.current.run(broken)).rejects.toThrow('no answer'))
  expect(open.result.current.busy).toBe(false)
})
