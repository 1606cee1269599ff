/*
 * Runs `checkProver` with made-up self-tests and compares both the lines it writes and the outcome
 * it returns.
 */
import { expect, test } from 'vitest'

import { checkProver } from './checkProver.ts'

const OFFERS = 'WebAssembly: true   Worker: false   DecompressionStream: true   isolated: false'

test('two proofs and what they took', async () => {
  const lines: string[] = []
  const results = [
    { ms: 4321, threads: 1 },
    { ms: 950, threads: 8 },
  ]
  // The line of offers is written first, so `lines.length` is 1 at the cold run and 2 at the warm
  // one, which picks results 0 and 1.
  const selfTest = () => Promise.resolve(results[lines.length - 1] as (typeof results)[0])
  expect(await checkProver(selfTest, (line) => lines.push(line))).toEqual({ ok: true, runs: [4321, 950] })
  // 950 ms is shown as 0.9 s: 0.95 has no exact binary form and lies just below, so `toFixed(1)`
  // rounds down.
  expect(lines).toEqual([
    OFFERS,
    'cold: proved in 4.3 s (1 thread)',
    'warm: proved in 0.9 s (8 threads)',
    'This device can make confidential-balance proofs.',
  ])
})

test('a failure ends the check, and keeps the run before it', async () => {
  const lines: string[] = []
  const selfTest = () =>
    lines.length === 1 ? Promise.resolve({ ms: 60, threads: 2 }) : Promise.reject(new Error('No memory.'))
  expect(await checkProver(selfTest, (line) => lines.push(line))).toEqual({
    ok: false,
    runs: [60],
    error: 'No memory.',
  })
  expect(lines.at(-1)).toBe('This device could not make a proof: No memory.')
})
