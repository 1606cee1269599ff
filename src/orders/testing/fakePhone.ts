/*
 * Stands in for the phone's plugin bridge and the browser's storage in tests. Both fakes replace a
 * global for the running test and hand back what they recorded, so a test can set up answers,
 * raise events and look at the calls afterwards.
 */
import { onTestFinished, vi } from 'vitest'

type Answers = Record<string, (options: object) => unknown>

/** `tell` raises an event of any plugin. */
export function fakePhone(answers: Answers) {
  const asked: [method: string, options: object][] = []
  const listeners = new Set<{ eventName: string; hear: ((data: unknown) => void) | undefined }>()
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    nativePromise: async (_: string, method: string, options: object) => {
      // The call is noted before it is answered, so one whose answer throws is still in the list.
      // A method without an answer resolves to undefined.
      asked.push([method, options])
      return answers[method]?.(options)
    },
    nativeCallback: (
      _: string,
      __: string,
      { eventName }: { eventName: string },
      hear?: (data: unknown) => void,
    ) => {
      listeners.add({ eventName, hear })
      return '1'
    },
  })
  // This lifts every stubbed global, not just this one.
  onTestFinished(() => void vi.unstubAllGlobals())
  const tell = (event: string, data: unknown) => {
    for (const { eventName, hear } of listeners) if (eventName === event) hear?.(data)
  }
  return { asked, tell }
}

/** For tests without a page. */
export function fakeLocalStorage(): Map<string, string> {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    // A missing key gives null, as in a real browser, where the map alone would give undefined.
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  return stored
}
