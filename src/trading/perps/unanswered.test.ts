import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'

import { type Failure, isFailure, withFate } from '#lib/outcome.ts'

import { unansweredRequests } from './unanswered.ts'

const ORDER = { kind: 'order', what: 'NVDA' } as const

test('a lost answer holds the next request back in every tab, until it is deleted; a refusal doesn’t', async () => {
  const [here, there] = [unansweredRequests('a', '0xAB'), unansweredRequests('a', '0xab')]
  await expect(here.guard(ORDER, () => Promise.reject(new Error('no')))).rejects.toThrow('no')
  await expect(here.guard(ORDER, () => Promise.reject(withFate('lost', 'unsure')))).rejects.toThrow('lost')
  const send = vi.fn<() => Promise<string>>().mockResolvedValue('sent')
  await expect(there.guard(ORDER, send)).rejects.toThrow('Nothing new was sent')
  expect(send).not.toHaveBeenCalled()
  await there.remove((await there.read())?.id ?? '')
  expect([await there.guard(ORDER, send), await here.read()]).toEqual(['sent', null])
})

test('a transaction’s entry goes when its end is found', async () => {
  const requests = unansweredRequests('b', '0xab')
  const checkStatus = vi.fn<() => Promise<string | undefined>>().mockResolvedValue(undefined)
  const unsure: Failure<string> = {
    is: 'unsure',
    hash: '0x1',
    error: new Error(),
    pending: true,
    checkStatus,
  }
  const answer = await requests.guard<string>(ORDER, async () => unsure)
  if (!isFailure<string>(answer) || answer.is !== 'unsure') throw new Error('not unsure')
  await answer.checkStatus()
  expect(await requests.read()).toMatchObject(ORDER)
  checkStatus.mockResolvedValue('landed')
  expect([await answer.checkStatus(), await requests.read()]).toEqual(['landed', null])
})
