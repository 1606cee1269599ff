import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'

import { useDraft } from './useDraft.ts'

afterEach(async () => {
  cleanup()
  await sessionHooks.lock.run(0)
})

const open = (key = 'a bob') => renderHook(() => useDraft(key)).result
const draftAt = (key?: string) => open(key).current.draft

test('what was typed is there again after a look at another conversation, until the wallet locks', async () => {
  const field = open()
  act(() => field.current.write('See you at'))
  expect([draftAt('a ann'), draftAt()]).toEqual(['', 'See you at'])
  await sessionHooks.lock.run(0)
  expect(draftAt()).toBe('')
})

test('a text that is being sent is offered to nobody again, unless it was refused', async () => {
  let store = () => {}
  const stored = new Promise<void>((resolve) => (store = resolve))
  const field = open()
  act(() => field.current.write('one'))
  const sending = field.current.hand('one', () => stored)
  expect(draftAt()).toBe('')
  act(() => field.current.write('one two'))
  store()
  await act(() => sending)
  expect([field.current.draft, draftAt()]).toEqual(['two', 'two'])

  const refused = field.current.hand('two', () => Promise.reject(new Error('no MON')))
  await expect(refused).rejects.toThrow('no MON')
  expect([field.current.draft, draftAt()]).toEqual(['two', 'two'])
})
