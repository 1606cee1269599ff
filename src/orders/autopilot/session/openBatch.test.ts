/*
 * Checks, on an in-memory IndexedDB, who is told that an earlier batch has landed, and that it is
 * told once.
 */
import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { assertLastBatchEnded, noteLanded, noteOpenBatch } from './openBatch.ts'

test.each([
  ['0x01', 'a reload took its notice away', -1000, undefined, 'earlier-landed'],
  ['0x02', 'a rule sent it', -1000, 'stop', undefined],
  ['0x03', 'its notice was read before the reload', -60_000, undefined, undefined],
  ['0x04', 'its page is still open', 1000, undefined, undefined],
] as const)(
  '%s: a trade that landed is told of before the next where %s',
  async (signer, _, at, rule, told) => {
    // Places the landing relative to the page's load: -1000 is a second before it, 1000 a second
    // after.
    vi.useFakeTimers({ toFake: ['Date'], now: performance.timeOrigin + at })
    onTestFinished(() => void vi.useRealTimers())
    await noteOpenBatch(signer, '0xaa', 1n, rule)
    await noteLanded(signer)
    const ask = () =>
      assertLastBatchEnded(signer, 2n).then(
        () => undefined,
        ({ code }: { code: string }) => code,
      )
    // The first call clears the record, so the second finds nothing open.
    expect([await ask(), await ask()]).toEqual([told, undefined])
  },
)
