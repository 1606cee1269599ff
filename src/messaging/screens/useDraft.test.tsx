import 'fake-indexeddb/auto'

import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { createMailer } from '#messaging/Mailer.ts'
import type { MailThread } from '#messaging/mailRecords.ts'

import { useDraft } from './useDraft.ts'

const mailer = createMailer('hd:w1:0', await fakeKeyring())

afterEach(async () => {
  cleanup()
  await sessionHooks.lock.run(0)
})

const open = (place = 'bob') => renderHook(() => useDraft(mailer, place)).result
const draftAt = (place?: string) => open(place).current.draft
const stored = () => mailer.stores.loadMailDrafts(mailer.accountId)

test('what was typed is there again after a look at another conversation, and after a lock', async () => {
  const field = open()
  act(() => field.current.write('See you'))
  act(() => field.current.write('See you at'))
  expect([draftAt('ann'), draftAt()]).toEqual(['', 'See you at'])
  await vi.waitFor(async () => expect(await stored()).toEqual({ bob: 'See you at' }))
  cleanup()
  await sessionHooks.lock.run(0)
  const again = open()
  await vi.waitFor(() => expect(again.current.draft).toBe('See you at'))
  act(() => again.current.write(''))
  await vi.waitFor(async () => expect(await stored()).toEqual({}))
})

test('a text that was stored just before the app was closed isn’t offered again', async () => {
  const { accountId, stores } = mailer
  const thread = (sessionId: string, lastSentAt: number, body: string) =>
    ({
      sessionId,
      lastSentAt,
      contactKey: sessionId,
      previous: [],
      outbox: [{ message: { id: body, body, direction: 'out' } }],
    }) as unknown as MailThread
  await stores.changeMailThreads(accountId, () => [thread('0xa1', 1, 'Hello'), thread('0xb2', 2, 'Dinner?')])
  await stores.changeMailDrafts(accountId, () => ({ ann: 'Hello', bob: 'Dinner? ' }))
  const [forAnn, forBob] = [open('ann'), open('bob')]
  await vi.waitFor(async () => expect(await stored()).toEqual({ ann: 'Hello' }))
  await vi.waitFor(() => expect([forAnn.current.draft, forBob.current.draft]).toEqual(['Hello', '']))
  await stores.changeMailThreads(accountId, () => [])
  act(() => forAnn.current.write(''))
  await vi.waitFor(async () => expect(await stored()).toEqual({}))
})

test('a text that is being sent is offered to nobody again, unless it was refused', async () => {
  let store = () => {}
  const sent = new Promise<void>((resolve) => (store = resolve))
  const field = open()
  act(() => field.current.write('one'))
  const sending = field.current.hand('one', () => sent)
  expect(draftAt()).toBe('')
  // A reload would find it: nobody knows yet that it will be stored.
  await vi.waitFor(async () => expect(await stored()).toEqual({ bob: 'one' }))
  act(() => field.current.write('one two'))
  store()
  await act(() => sending)
  expect([field.current.draft, draftAt()]).toEqual(['two', 'two'])
  await vi.waitFor(async () => expect(await stored()).toEqual({ bob: 'two' }))

  const refused = field.current.hand('two', () => Promise.reject(new Error('no MON')))
  await expect(refused).rejects.toThrow('no MON')
  expect([field.current.draft, draftAt()]).toEqual(['two', 'two'])
})
