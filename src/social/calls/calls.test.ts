import 'fake-indexeddb/auto'

import { afterAll, expect, test } from 'vitest'

import { GATEWAY_BASE } from '#config/deployment/backend.ts'
import { CALLS_TOPIC } from '#core/social/records/topics.ts'
import { orThrow } from '#lib/outcome.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'
import { TOKENS } from '#world/evm/tokens.ts'

import { callLeaders, callRecord, formatMultiple } from './callRecord.ts'
import { type TokenCall, fetchCalls, findCall, parseCallsFile } from './callsFile.ts'
import { makeCall } from './makeCall.ts'

const { world, newPersona } = await socialWorld('socialMarkets')
const own = globalThis.fetch
globalThis.fetch = (input, init) =>
  typeof input === 'string' && input.startsWith(`${GATEWAY_BASE}/social-`)
    ? world.fetch(input, init)
    : own(input, init)
afterAll(() => {
  globalThis.fetch = own
  world.close()
})

const hex = (digit: string, length: number) => `0x${digit.repeat(length)}` as const
const entry = {
  id: hex('a', 64),
  author: hex('b', 40),
  ref: CALLS_TOPIC,
  token: hex('c', 40),
  at: 5,
  block: 7,
  state: 'priced',
  note: 'Look\u202e at\nthis',
  entry: 2,
  now: 3,
  best: 1,
}
const parsed = (...calls: unknown[]) => parseCallsFile({ v: 1, updatedAt: 9, calls })?.calls

test('a call is written for good, and the operator prices it', async () => {
  const persona = await newPersona()
  const token = TOKENS['monad']?.find(({ symbol }) => symbol === 'COMET')?.address ?? ''
  expect(await fetchCalls()).toMatchObject({ calls: [] })
  const { id } = orThrow(await makeCall(persona, { token: ` ${token} `, note: 'Watch <this>' }))
  expect(await findCall(id.toUpperCase().replace('0X', '0x'))).toMatchObject({
    author: persona.address.toLowerCase(),
    token: token.toLowerCase(),
    note: 'Watch this',
    state: 'priced',
  })
  for (const [typed, message] of [
    ['0x12', 'That is not a token address.'],
    [hex('1', 40), 'There is no token at that address on Monad.'],
  ] as const)
    expect(await makeCall(persona, { token: typed, note: '' })).toMatchObject({
      is: 'unsent',
      error: { message },
    })
})

test('a file that cannot be had counts as none for a minute, unless it is asked for anew', async () => {
  world.fault('social-calls.json', { status: 500 })
  expect(await fetchCalls(true)).toBeNull()
  expect(await fetchCalls()).toBeNull()
  expect(await fetchCalls(true)).toMatchObject({ calls: [{}] })
})

test('a bad entry harms only itself', () => {
  const { entry: _, ...unpriced } = entry
  const bad = [null, { ...entry, id: 'x' }, { ...entry, at: 0 }, { ...entry, state: 'sold' }, unpriced]
  expect(parsed(...bad, entry, { ...entry, note: 'second' })).toEqual([
    { ...entry, note: 'Look at this', best: 2, retracted: false },
  ])
  expect(parsed({ ...entry, state: 'unpriced', why: 'x'.repeat(99) })).toMatchObject([
    { why: 'x'.repeat(80) },
  ])
  expect(parsed({ ...entry, now: 1e30, best: -1 })?.[0]).not.toHaveProperty('now')
  for (const file of [null, { v: 2, updatedAt: 1, calls: [] }, { v: 1, updatedAt: '1', calls: [] }, { v: 1 }])
    expect(parseCallsFile(file)).toBeUndefined()
})

const callsOf = (author: string, ...multiples: (number | undefined)[]) =>
  multiples.map((now, at): TokenCall => ({
    id: hex(String(at), 64),
    author: hex(author, 40),
    ref: CALLS_TOPIC,
    token: hex('c', 40),
    at: 1,
    block: 1,
    note: '',
    retracted: false,
    state: 'priced',
    entry: 1,
    ...(now !== undefined && { now, best: now + 1 }),
  }))

test('how a set of calls did, and who calls best', () => {
  expect(callRecord(callsOf('1', 3, 0.5, undefined, 4, 1.2))).toEqual({
    calls: 5,
    priced: 4,
    up: 3,
    hitRate: 0.75,
    median: 2.1,
    best: 5,
  })
  expect(callRecord(callsOf('1', undefined))).toMatchObject({ hitRate: null, median: null, best: null })
  const calls = [
    ...callsOf('1', 9, 9, undefined),
    ...callsOf('3', 2, 2, 2),
    ...callsOf('2', 2, 2, 2),
    ...callsOf('4', 2, 2, 2, 2),
    ...callsOf('5', 1, 3, 3),
  ]
  expect(callLeaders(calls).map(({ author }) => author[2])).toEqual(['5', '4', '2', '3'])
})

test.each([
  [1, '0%'],
  [0.9996, '0%'],
  [0.95, '−5%'],
  [1.5, '+50%'],
  [1.0123, '+1.2%'],
  [1.999, '+100%'],
  [2, '2×'],
  [2.54, '2.5×'],
  [99.96, '100×'],
  [100.4, '100×'],
  [1250, '1,250×'],
])('%d times the price is %s', (multiple, text) => {
  expect(formatMultiple(multiple)).toBe(text)
})
