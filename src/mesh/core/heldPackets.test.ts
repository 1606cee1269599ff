import { expect, test } from 'vitest'

import { type Candidate, type Held, admitHeldPacket, pickForPeer } from './heldPackets.ts'

const LIMITS = { maxOthers: 4, perSender: 2, perLink: 3, maxMine: 1, maxReceipts: 2 }

function packet(id: string, more: Partial<Candidate> = {}): Candidate {
  const header = { kind: 1, hops: 3, expiry: 100, chainId: 143 } as const
  return { ...header, id, packet: id, txHash: `0x${id}`, from: `0x${id}`, mine: false, via: id, ...more }
}
const listOf = (packets: Candidate[]): Held =>
  packets.map((one, receivedAt) => ({ ...one, receivedAt, tries: 0, lastTryAt: 0 }))
const via = (peer: string, ...ids: string[]) => ids.map((id) => packet(id, { via: peer }))
const own = packet('o', { mine: true })
const receipt = (id: string, txHash: `0x${string}`) => packet(id, { kind: 2, txHash })

test.each([
  ['expired', [], packet('n', { expiry: 1 }), ''],
  [
    'sender-limit',
    [packet('a', { from: '0xF' }), packet('b', { from: '0xf' })],
    packet('n', { from: '0xf' }),
    'ab',
  ],
  ['link-limit', via('p', 'a', 'b', 'c'), packet('n', { via: 'p' }), 'abc'],
  ['added', [packet('a'), ...via('p', 'b', 'c'), packet('d')], packet('n'), 'acdn'],
  ['full', [packet('a'), ...via('p', 'b', 'c'), packet('d')], packet('n', { via: 'p' }), 'abcd'],
  ['full', [own], packet('n', { mine: true }), 'o'],
  ['added', [own, receipt('a', '0xo'), receipt('b', '0xb')], receipt('n', '0xn'), 'oan'],
])('%s (%#)', (expected, before, candidate, ids) => {
  const { held, result } = admitHeldPacket(listOf(before), candidate, 1000, LIMITS)
  expect([result, held.map(({ id }) => id).join('')]).toEqual([expected, ids])
})

test.each([
  [5, { hops: 5, packet: 'again' }],
  [1, { hops: 3, packet: 'a' }],
])('a duplicate with %i hops keeps the copy that goes further', (hops, kept) => {
  const admitted = admitHeldPacket(listOf([packet('a')]), packet('a', { hops, packet: 'again' }), 0)
  expect(admitted).toMatchObject({ result: 'duplicate', held: [kept] })
})

test('a peer gets own payments, then receipts, then the rest, and nothing spent or given', () => {
  const spent = [packet('b', { hops: 0 }), packet('c', { expiry: 1 })]
  const held = listOf([packet('a'), ...spent, packet('d'), receipt('r', '0xa'), own])
  expect(pickForPeer(held, new Set(['d']), 1000).map(({ id }) => id)).toEqual(['o', 'r', 'a'])
})
