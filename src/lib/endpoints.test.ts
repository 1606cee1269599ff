/*
 * Runs the server choosers against invented servers on a fake clock, so that long waits take no
 * real time and the moments of asking can be compared exactly. `servers` plays the plan and keeps
 * the record; `outcome` moves the clock and turns a failure into text. Notes on silent and stopped
 * servers outlast a test, since they live in the module; the last test has names of its own and so
 * isn't touched by those before it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

import { askHedged, askInTurn, noteOvertaken, noteSilence, noteStopped, silentLast } from './endpoints.ts'

/** Servers that answer or fail after some time, and note when they were asked and whether they were called off. */
function servers(plan: Record<string, { after: number; gives?: string; fails?: string }>) {
  const start = Date.now()
  const asked: string[] = []
  const calledOff: string[] = []
  const ask = async (name: string, signal?: AbortSignal) => {
    asked.push(`${name} at ${Date.now() - start}`)
    signal?.addEventListener('abort', () => calledOff.push(name))
    const { after, gives, fails } = plan[name] ?? { after: 0 }
    // The wait doesn't heed the signal: a server that was called off still finishes, and the race
    // has to ignore what it gives.
    await new Promise((resolve) => setTimeout(resolve, after))
    if (fails) throw new Error(fails)
    return gives
  }
  return { names: Object.keys(plan), ask, asked, calledOff }
}

const isFinal = (error: unknown) => error instanceof Error && error.message === 'unknown account'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** Lets the clock run until the answer or the failure is there. */
async function outcome(answer: Promise<unknown>): Promise<unknown> {
  // The `catch` is attached before the clock moves, or a failure during the run would count as an
  // unhandled rejection.
  const settled = answer.catch((error: unknown) => `failed: ${(error as Error).message}`)
  await vi.runAllTimersAsync()
  return settled
}

describe('in turn', () => {
  test('the next one is asked only after a failure', async () => {
    const { names, ask, asked } = servers({
      a: { after: 5000, fails: 'HTTP 503' },
      b: { after: 10, gives: 'b' },
      c: { after: 0, gives: 'c' },
    })
    expect(await outcome(askInTurn(names, ask, { isFinal }))).toBe('b')
    expect(asked).toEqual(['a at 0', 'b at 5000'])
  })

  test('a final refusal spares the others; else the last failure is told', async () => {
    const refusing = servers({ a: { after: 1, fails: 'unknown account' }, b: { after: 1, gives: 'b' } })
    expect(await outcome(askInTurn(refusing.names, refusing.ask, { isFinal }))).toBe(
      'failed: unknown account',
    )
    expect(refusing.asked).toHaveLength(1)
    const down = servers({ a: { after: 1, fails: 'HTTP 503' }, b: { after: 1, fails: 'HTTP 502' } })
    expect(await outcome(askInTurn(down.names, down.ask, { isFinal }))).toBe('failed: HTTP 502')
    expect(await outcome(askInTurn([], down.ask))).toBe('failed: No server is set for this.')
  })
})

describe('hedged', () => {
  test('a healthy server is asked alone', async () => {
    // 1100 ms is just under the default `hedgeMs` of 1200, so the answer clears the timer that
    // would have brought in b.
    const { names, ask, asked } = servers({ a: { after: 1100, gives: 'a' }, b: { after: 0, gives: 'b' } })
    expect(await outcome(askHedged(names, ask))).toBe('a')
    expect(asked).toEqual(['a at 0'])
  })

  test('a slow one gets company, and is called off when it loses', async () => {
    const { names, ask, asked, calledOff } = servers({
      a: { after: 60_000, gives: 'a' },
      b: { after: 300, gives: 'b' },
      c: { after: 0, gives: 'c' },
    })
    expect(await outcome(askHedged(names, ask))).toBe('b')
    // b joins at 1200 and answers at 1500, before the next timer would ask c at 2400.
    expect(asked).toEqual(['a at 0', 'b at 1200'])
    // Not an exact list, because one signal serves the whole race and the winner's listener hears
    // the abort too.
    expect(calledOff).toContain('a')
  })

  test('a failure brings in the next one at once, and the last failure is told when all are down', async () => {
    const { names, ask, asked } = servers({
      a: { after: 300, fails: 'HTTP 503' },
      b: { after: 2000, fails: 'HTTP 502' },
      c: { after: 100, fails: 'HTTP 500' },
    })
    // c fails at 1600 while b is still running, so the race goes on. b fails at 2300 with nobody
    // left, and its failure is the one told, although c was asked later.
    expect(await outcome(askHedged(names, ask, { isFinal }))).toBe('failed: HTTP 502')
    expect(asked).toEqual(['a at 0', 'b at 300', 'c at 1500'])
  })

  test('a final refusal ends the race', async () => {
    const { names, ask, asked } = servers({
      a: { after: 5000, gives: 'a' },
      b: { after: 10, fails: 'unknown account' },
      c: { after: 0, gives: 'c' },
    })
    expect(await outcome(askHedged(names, ask, { isFinal }))).toBe('failed: unknown account')
    // b refuses at 1210. Any other failure would have brought in c at that moment, and the answer
    // of a at 5000 comes too late.
    expect(asked).toEqual(['a at 0', 'b at 1200'])
    expect(await outcome(askHedged([], ask))).toBe('failed: No server is set for this.')
  })
})

test('a silent server comes last, and one that has stopped isn’t asked where there is another', () => {
  const urls = ['a', 'b', 'c']
  // With nothing noted, the very same array comes back.
  expect(silentLast(urls)).toBe(urls)
  noteStopped('a', true)
  noteSilence('b')
  expect(silentLast(urls)).toEqual(['c', 'b'])
  noteSilence('c')
  // Both are silent now and keep their order among themselves.
  expect(silentLast(urls)).toEqual(['b', 'c'])
  // With no other server to turn to, even a stopped one is offered.
  expect(silentLast(['a'])).toEqual(['a'])
  noteStopped('a', false)
  // b and c are still silent, so this is a rebuilt list that happens to have the old order.
  expect(silentLast(urls)).toEqual(urls)
})

test('a server that was silent, or that another overtook, is asked last the next time', async () => {
  const silent = servers({ mute: { after: 1, fails: 'TimeoutError' }, awake: { after: 1, gives: 'awake' } })
  const ask = (name: string) =>
    silent.ask(name).catch((error: Error) => {
      // `askInTurn` knows a timeout by the error's name, not by its message.
      throw Object.assign(error, { name: error.message })
    })
  await outcome(askInTurn(silent.names, ask))
  await outcome(askInTurn(silent.names, ask))
  // The first round ends at 2, when awake answers. The second starts there and skips past mute,
  // which was noted as silent at 1.
  expect(silent.asked).toEqual(['mute at 0', 'awake at 1', 'awake at 2'])

  const slow = servers({ slow: { after: 9000, gives: 'slow' }, quick: { after: 1, gives: 'quick' } })
  // quick is asked at 1200 and wins at 1201. The abort reaches slow while it is still being asked,
  // which notes it; quick has dropped its listener by then, so the winner isn't noted.
  expect(await outcome(askHedged(slow.names, noteOvertaken(slow.ask)))).toBe('quick')
  expect(silentLast(slow.names)).toEqual(['quick', 'slow'])
})
