/*
 * Tests how long a copied secret stays in the clipboard and what keeps it from being cleared.
 * `held` plays the clipboard and `mayRead` the permission to read it, both reset before each test.
 * The clock is fake, so the minute passes at once. `stop` belongs to the current watcher and is
 * replaced when a test starts another.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { copySecretText } from './copySecretText.ts'
import { copyText } from './copyText.ts'
import { watchClipboard } from './secureCopy.ts'
import { currentToasts } from './toast.ts'

const MINUTE = 60_000
let held = ''
let mayRead = false
let stop = () => {}

beforeEach(() => {
  vi.useFakeTimers()
  held = ''
  mayRead = false
  // The permission is looked up when asked for, so a test can still change `mayRead` after this.
  vi.stubGlobal('navigator', {
    clipboard: { writeText: async (text: string) => void (held = text), readText: async () => held },
    permissions: { query: async () => ({ state: mayRead ? 'granted' : 'prompt' }) },
  })
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  stop = watchClipboard()
})
// Clearings that still wait are run while the stubbed clipboard is in place, before the real clock
// and `navigator` return.
afterEach(async () => {
  stop()
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

// A readable clipboard is cleared only if it still holds the secret. An unreadable one is cleared
// only if the page never lost focus. The last case dispatches a copy event that writes nothing:
// `held` remains “phrase” because the event alone cancels the clearing.
test.each<[string, boolean, () => unknown, string]>([
  ['nobody touched it', false, () => undefined, ''],
  ['the person went elsewhere and came back', false, () => window.dispatchEvent(new Event('blur')), 'phrase'],
  ['another app filled it since', true, () => (held = 'theirs'), 'theirs'],
  ['it may be read and still holds the secret', true, () => window.dispatchEvent(new Event('blur')), ''],
  ['something else was copied here', false, () => copyText('0x71C7'), '0x71C7'],
  ['a text of the page was copied', true, () => document.dispatchEvent(new Event('copy')), 'phrase'],
])('a minute after copying a secret, when %s', async (_when, readable, meanwhile, left) => {
  mayRead = readable
  expect(await copySecretText('phrase')).toBe(true)
  await meanwhile()
  // One millisecond early the clipboard must still be full, which pins the clearing to the minute
  // itself.
  await vi.advanceTimersByTimeAsync(MINUTE - 1)
  expect(held).not.toBe('')
  await vi.advanceTimersByTimeAsync(1)
  expect(held).toBe(left)
})

test('the native shell clears by itself, and when it can’t the page takes over', async () => {
  // The native function is taken over only when watching starts, so the first watcher is ended and
  // another begun.
  stop()
  stop = watchClipboard(async () => undefined)
  await copySecretText('phrase')
  // The page's own clipboard stays empty: when the native copy succeeds, the web one is never
  // written.
  expect(held).toBe('')
  expect(currentToasts().at(-1)?.text).toContain('clears itself')
  stop()
  stop = watchClipboard(() => Promise.reject(new Error('no plugin')))
  await copySecretText('phrase')
  expect(held).toBe('phrase')
  expect(currentToasts().at(-1)?.text).toContain('Paste it now')
})

test('a browser that refuses is told, not thrown', async () => {
  // Replaces the method for this test only, as the next one gets a new `navigator`.
  navigator.clipboard.writeText = () => Promise.reject(new DOMException('', 'NotAllowedError'))
  expect(await copySecretText('phrase')).toBe(false)
  expect(await copyText('0x71C7')).toBe(false)
  expect(currentToasts().at(-1)).toMatchObject({ kind: 'alert' })
})
