import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import type { Look } from '#chains/lookAtPayment.ts'
import { pause } from '#lib/pause.ts'

import { lookAtRelayed, type NonceFate } from './lookAtRelayed.ts'
import { type Relayed, relayedList } from './relayedList.ts'

interface Signed extends Relayed {
  readonly id: string
}

const MINUTE = 60_000
const HASH = `0x${'ab'.repeat(32)}` as const

/** One that was signed now and handed in to a sponsor that answers so. */
async function signed(answer: () => Promise<Response>) {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  const asked = vi.fn<() => Promise<Response>>(answer)
  vi.stubGlobal('fetch', asked)
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  const list = relayedList<Signed>(`table ${Math.random()}`, ({ id }) => id)
  const item: Signed = {
    id: 'first',
    nonce: 1n,
    atMs: Date.now(),
    callDigest: '0x01',
    request: { path: '/sponsor', body: {} },
  }
  await list.add(item)
  await list.handIn(item)
  asked.mockClear()
  const look = async (afterMs: number, fate?: NonceFate) => {
    vi.setSystemTime(item.atMs + afterMs)
    const stored = (await list.find('first')) ?? item
    const said = await lookAtRelayed(list, stored, fate ?? { is: 'open', isOver: await list.isOver(stored) })
    await pause(20)
    return [said, asked.mock.calls.length > 0]
  }
  return { list, item, look }
}

const saying = (body: object, status: number) => async () => Response.json(body, { status })
const taken = saying({ sponsored: true }, 200)
const busy = saying({ error: 'too many requests' }, 429)
const lost = () => Promise.reject(new TypeError('fetch failed'))

const GOES: Look = { is: 'pending', givesWay: true }

test.each<[string, () => Promise<Response>, number, Look, boolean]>([
  ['taken', taken, 0.5, GOES, false],
  ['taken, and nothing came of it', taken, 1.1, GOES, true],
  ['taken, before the clock was put back', taken, -60, GOES, true],
  ['lost', lost, 0.1, GOES, true],
  ['met by a busy sponsor', busy, 0.1, GOES, false],
  ['met by a busy sponsor a while ago', busy, 0.2, GOES, true],
  ['met by a server error', saying({ error: 'down' }, 503), 0.2, GOES, true],
  ['met by a page that wants a login', async () => new Response('<html>', { status: 403 }), 0.2, GOES, true],
  ['refused', saying({ error: 'budget used up' }, 403), 1.1, { is: 'unsent' }, false],
  [
    'met by a host without a sponsor',
    async () => new Response('', { status: 404 }),
    1.1,
    { is: 'unsent' },
    false,
  ],
  ['lost for half an hour', lost, 31, { is: 'unsent' }, false],
])('what was %s, while its nonce is unused', async (_, answer, minutes, said, isAsked) => {
  const { look } = await signed(answer)
  expect(await look(minutes * MINUTE)).toEqual([said, isAsked])
})

test('what is handed in at the last moment has its time before it counts as not sent', async () => {
  const { look } = await signed(taken)
  const said = []
  for (const minutes of [29.5, 30.3, 30.6]) said.push((await look(minutes * MINUTE))[0])
  expect(said).toEqual([GOES, GOES, { is: 'unsent' }])
})

test.each<[string, NonceFate, number, Look]>([
  ['it', { is: 'landed', id: 'first', hash: HASH, hadEffect: true }, 1, { is: 'done', hash: HASH }],
  [
    'it, without effect',
    { is: 'landed', id: 'first', hash: HASH, hadEffect: false },
    1,
    { is: 'reverted', hash: HASH },
  ],
  [
    'the same calls',
    { is: 'landed', id: 'equal', hash: HASH, hadEffect: true },
    1,
    { is: 'done', hash: HASH },
  ],
  ['something else', { is: 'landed', id: 'other', hash: HASH, hadEffect: true }, 1, { is: 'canceled' }],
  ['a cancel', { is: 'canceled' }, 1, { is: 'canceled' }],
  ['nobody can read what', { is: 'used' }, 1, { is: 'pending' }],
  ['nobody can read what, for an hour', { is: 'used' }, 61, { is: 'over' }],
])('the nonce was used by %s', async (_, fate, minutes, said) => {
  const { list, item, look } = await signed(lost)
  await list.add({ ...item, id: 'other', nonce: 2n, callDigest: '0x02' })
  await list.add({ ...item, id: 'equal', nonce: 2n })
  expect(await look(minutes * MINUTE, fate)).toEqual([said, false])
})

test('what was signed later with its nonce takes its place', async () => {
  const { list, item, look } = await signed(lost)
  await list.add({ ...item, id: 'later', callDigest: '0x02' })
  expect(await look(MINUTE)).toEqual([{ is: 'replaced' }, false])
})
