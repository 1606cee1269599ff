import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'

import { passwords } from '#config/deployment/passwords.ts'
import { testPlatform } from '#passwords/testing/testPlatform.ts'

import { checkForUpdate } from './checkForUpdate.ts'
import { useUpdateCheck } from './useUpdateCheck.ts'

const DAY = 86_400_000
const installed = (version = '0.1.1 (beta)') =>
  testPlatform({ overrides: { checkUpdates: true, version } }).platform
const answering = (body: object) => vi.fn<typeof fetch>(async () => Response.json(body))

test.each([
  ['0.1.1 (beta)', { version: '0.1.10' }, true],
  ['0.1.1(beta)', { version: '0.1.1' }, false],
  ['0.10.0', { version: '0.2.0' }, false],
  ['0.1.1', { version: '1.2' }, false],
  ['0.1.1', { version: '1.2.3-beta' }, false],
  ['0.1.1', { version: '1.2.3', notes: 'x'.repeat(5000) }, false],
  ['nightly', { version: '1.2.3' }, false],
])('an update for %s (%#)', async (running, body, isOffered) => {
  const update = await checkForUpdate(installed(running), { fetchFn: answering(body) })
  expect(update).toEqual(
    isOffered ? { version: body.version, url: `${passwords.downloadPage}#desktop` } : undefined,
  )
})

test('it asks once a day, or when the clock went back; a failed check counts only as the first', async () => {
  const [platform, fetchFn] = [installed(), answering({})]
  const asked: number[] = []
  for (const now of [DAY, 2 * DAY - 1, 2 * DAY, 2 * DAY + 1, 0]) {
    await checkForUpdate(platform, { now, fetchFn })
    asked.push(fetchFn.mock.calls.length)
  }
  expect(asked).toEqual([1, 1, 2, 3, 4])
  await checkForUpdate({ ...platform, shell: 'zelvar' }, { force: true, fetchFn })
  expect(fetchFn).toHaveBeenCalledTimes(4)
})

test('a dismissal and the switch outlast the screen', async () => {
  const [platform, fetchFn] = [installed(), answering({ version: '0.2.0' })]
  const first = renderHook(() => useUpdateCheck(platform, fetchFn)).result
  await expect.poll(() => first.current.update?.version).toBe('0.2.0')
  act(() => first.current.dismiss())
  act(() => first.current.setOff(true))
  expect(first.current.update).toBeNull()

  const second = renderHook(() => useUpdateCheck(platform, fetchFn)).result
  await expect.poll(() => second.current.off).toBe(true)
  act(() => second.current.setOff(false))
  await expect.poll(() => second.current.dismissed).toBe(true)
  expect(fetchFn).toHaveBeenCalledTimes(2)
})
