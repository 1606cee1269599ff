import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import { holdModal } from '#app/session/modalHolds.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'

import { mailSettings } from './identity/mailSettings.ts'
import { createMailer } from './Mailer.ts'
import { holdMailLoopFast, startMailLoop } from './mailLoop.ts'

const mailer = createMailer('hd:w1:0', await fakeKeyring())

test('the loop looks every 30 seconds, and while mail is shown as often as chosen, but not more than every 3', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // The timer is what is asked about: under a sheet its ticks end at once.
  onTestFinished(holdModal())
  const nextPauseMs = async () => {
    await vi.advanceTimersByTimeAsync(0)
    const from = Date.now()
    await vi.advanceTimersToNextTimerAsync()
    return Date.now() - from
  }
  const stop = startMailLoop(mailer)
  expect(await nextPauseMs()).toBe(30_000)
  useSettingsStore.setState({ mail: { ...mailSettings(), pollSeconds: 7 } })
  const release = holdMailLoopFast()
  const chosen = await nextPauseMs()
  useSettingsStore.setState({ mail: { ...mailSettings(), pollSeconds: 0 } })
  await nextPauseMs()
  expect([chosen, await nextPauseMs()]).toEqual([7000, 3000])
  release()
  await nextPauseMs()
  expect(await nextPauseMs()).toBe(30_000)
  stop()
  expect(vi.getTimerCount()).toBe(0)
})
