/*
 * Runs the phone modules against a fake `Capacitor` global that logs each plugin call as a line of
 * text and lets a test fire plugin events. A test sets up its phone first, then calls the modules
 * and compares the log with what it expects. The modules keep state of their own, such as the
 * running flag and the sets of listeners, which outlives a test, so listeners are ended by hand
 * while the global is taken away after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'

import { useWalletStore } from '#app/session/useWalletStore.ts'

import {
  isBackgroundServiceRunning,
  isIgnoringBatteryOptimizations,
  onBackgroundStopped,
  onBackgroundTick,
  startBackgroundService,
} from './backgroundService.ts'
import { forgetOnPhone } from './forgetOnPhone.ts'
import { pushWidgetSnapshot, setWidgetSnapshotSource } from './homeWidget.ts'
import { kovraAutofillBridge, onAutofillLock } from './kovraAutofill.ts'

afterEach(() => vi.unstubAllGlobals())

type Answers = Readonly<Record<string, unknown>>

/** A phone whose plugins give these answers and fail at everything else, like the real ones where one is missing. */
function phone(answers: Answers, platform = 'android') {
  // Calls are logged before the answer is looked up, so refused ones show up here too.
  const asked: string[] = []
  // Keyed by event name alone: a second listener for the same event replaces the first, whichever
  // plugin it names.
  const listeners = new Map<string, (data: unknown) => void>()
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => platform,
    nativePromise: async (plugin: string, method: string, options: object) => {
      // Only the option values are kept, in the order they were written, so `{ key:
      // 'widget_balance', value: '$5' }` after Preferences and set reads "Preferences set
      // widget_balance $5".
      asked.push([plugin, method, ...Object.values(options)].join(' '))
      if (!(method in answers)) throw new Error('Not implemented')
      return answers[method]
    },
    nativeCallback: (
      _: string,
      method: string,
      options: { eventName: string },
      hear?: (data: unknown) => void,
    ) => {
      if (method === 'addListener' && hear) listeners.set(options.eventName, hear)
      else listeners.delete(options.eventName)
      return '1'
    },
  })
  return { asked, listeners, tell: (event: string, data?: unknown) => listeners.get(event)?.(data) }
}

/**
 * A timer fires only after the promise callbacks already queued, and those they queue in turn, so
 * chains of plugin answers are through by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

test('another phone’s plugins are never asked', async () => {
  const { asked, listeners } = phone({}, 'ios')
  await pushWidgetSnapshot({ balanceText: '$5', perpsText: '' })
  expect(kovraAutofillBridge()).toBeUndefined()
  expect(await startBackgroundService('Watching')).toBeNull()
  expect(await isIgnoringBatteryOptimizations()).toBe(true)
  // Subscribes and ends at once, as neither step may reach a plugin.
  onAutofillLock(() => undefined)()
  expect([...asked, ...listeners]).toEqual([])
})

test('the background service works through its ticks one at a time, whoever fails', async () => {
  const { asked, tell } = phone({ start: { running: true }, set: {}, refresh: {} })
  await startBackgroundService('Watching')
  // 15000 and 0 are the defaults for the interval and for stopping by itself.
  expect(asked).toEqual(['ZelvarBackground start ZELVAR Watching 15000 0'])

  // Filled in as soon as the first tick is told, because the round runs up to its first wait
  // within that call.
  let finish: () => void = () => undefined
  let ticks = 0
  const ends = [
    onBackgroundTick(() => {
      ticks += 1
      return new Promise<void>((resolve) => {
        finish = resolve
      })
    }),
    onBackgroundTick(() => {
      throw new Error('no network')
    }),
    setWidgetSnapshotSource(() => ({ balanceText: '$5', perpsText: '' })),
  ]
  tell('tick')
  // Comes while the first work is still waiting, so it is dropped and not queued: the count stays
  // 1.
  tell('tick')
  finish()
  await settled()
  expect(ticks).toBe(1)
  // The widget is refreshed last in a round, so these calls also show that the task that threw
  // didn't end it. The slice leaves out the start call.
  expect(asked.slice(1)).toEqual([
    'Preferences set widget_balance $5',
    'Preferences set widget_perps ',
    expect.stringMatching(/^Preferences set widget_updated \d+$/),
    'Widget refresh',
  ])
  tell('tick')
  expect(ticks).toBe(2)

  const reasons: unknown[] = []
  ends.push(onBackgroundStopped((reason) => reasons.push(reason)))
  tell('stopped', { reason: 'battery' })
  expect(reasons).toEqual(['battery'])
  expect(isBackgroundServiceRunning()).toBe(false)
  for (const end of ends) end()
})

test('the phone fills in passwords only while ZELVAR is chosen for that', async () => {
  const chosen = phone({
    autofillStatus: { supported: true, enabled: true, hasIndex: false },
    setAutofillIndex: { count: 2 },
  })
  expect(await kovraAutofillBridge()?.setAutofillIndex([{}, {}])).toBe(2)
  // One call for the status, one for the list itself.
  expect(chosen.asked).toHaveLength(2)

  const other = phone({ autofillStatus: { supported: true, enabled: false, hasIndex: true } })
  await expect(kovraAutofillBridge()?.setAutofillIndex([{}])).rejects.toThrow(
    "isn't this phone's autofill service",
  )
  // The old list is cleared before the error is thrown.
  expect(other.asked.at(-1)).toBe('KovraAutofill clearAutofillIndex')
})

test('a login that was typed before anybody listened is handed over, an empty one never', async () => {
  const answers: Record<string, unknown> = {
    takeAutofillSave: { save: { password: 'p', url: 'https://a.b' } },
  }
  const { tell, listeners } = phone(answers)
  const saves: unknown[] = []
  const stop = kovraAutofillBridge()?.onAutofillSave((save) => saves.push(save))
  // No event was told yet: subscribing alone asks for a waiting login.
  await settled()
  const nothing = { origin: null, androidPackage: null, androidCert: null }
  expect(saves).toEqual([{ username: '', password: 'p', url: 'https://a.b', ...nothing }])

  // The phone reads this object at each call, so the change counts from the next one.
  answers['takeAutofillSave'] = { save: { password: '' } }
  tell('autofillSave')
  await settled()
  expect(saves).toHaveLength(1)
  stop?.()
  // The listener is removed only once the promise of adding it has resolved, hence the wait.
  await settled()
  expect(listeners.size).toBe(0)
})

test('a phone forgets what it kept when the wallet is gone, and watches no longer', async () => {
  const { asked } = phone({ start: { running: true } })
  await startBackgroundService('Watching')
  // Emptied in place, since the phone goes on writing to this same array.
  asked.length = 0
  useWalletStore.setState({ booted: true, status: 'locked' })
  forgetOnPhone()
  expect(asked).toEqual([])
  expect(isBackgroundServiceRunning()).toBe(true)
  useWalletStore.setState({ status: 'uninitialized' })
  await settled()
  // None of these three has an answer, so each call fails. The failures are swallowed, and the
  // service still counts as stopped because the flag is cleared before the plugin is called.
  expect(asked).toEqual(['ZelvarZcash wipe', 'KovraAutofill clearAutofillIndex', 'ZelvarBackground stop'])
  expect(isBackgroundServiceRunning()).toBe(false)
  useWalletStore.setState({ booted: false })
})
