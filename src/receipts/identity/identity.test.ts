/*
 * Covers the pure helpers behind the agent's page: reading a pinned hash, turning a stranger's
 * address into a link, deriving counts from an average, and sorting feedback into days. None of
 * these tests needs a chain.
 */
import { expect, test } from 'vitest'

import { collectibles } from '#config/deployment/collectibles.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { documentLink } from './agentLinks.ts'
import { dayBuckets } from './dayBuckets.ts'
import { pinnedHash } from './readAgentIdentity.ts'
import { summaryOf } from './readReputation.ts'

/**
 * Mixed case, so that the rows below show the hash being lowered.
 */
const HASH = `0x${'aB'.repeat(32)}` as const
const asText = (text: string): Hex => bytesTo0x(utf8ToBytes(text))

// In turn: nothing pinned, the raw 32 bytes, the hash as text, that text with zeros behind it, and
// bytes that are no hash and come back as they are.
test.each<[Hex, string | null]>([
  ['0x', null],
  [HASH, HASH.toLowerCase()],
  [asText(HASH), HASH.toLowerCase()],
  [asText(`${HASH}\0\0`), HASH.toLowerCase()],
  ['0x1234', '0x1234'],
])('a pinned manual (%#)', (metadata, hash) => {
  expect(pinnedHash(metadata)).toBe(hash)
})

test.each([
  ['https://a.example/agent.json', 'https://a.example/agent.json'],
  ['ipfs://bafy/agent.json', `${collectibles.ipfsGateway}/ipfs/bafy/agent.json`],
  ['http://a.example', undefined],
  ['javascript:alert(1)', undefined],
  ['data:text/html,x', undefined],
])('a stranger’s document %s leads to %s', (uri, link) => {
  expect(documentLink(uri)).toBe(link)
})

// An average of 66.67 over three decisions means two approvals. One of 900 can't come from
// approvals alone, and the count stays within the total.
test.each([
  [0, 0, { total: 0, approved: 0, declined: 0 }],
  [3, 66.67, { total: 3, approved: 2, declined: 1, approvalRate: 2 / 3 }],
  [2, 900, { total: 2, approved: 2, declined: 0, approvalRate: 1 }],
])('%i decisions at %d on average', (total, average, summary) => {
  expect(summaryOf(total, average)).toEqual(summary)
})

test('feedback counts on the UTC day of its block, and none outside the thirty days', () => {
  // Half past midnight on 5 March, as months count from 0. Feedback from 23:00 is only ninety
  // minutes old, yet belongs to the day before.
  const now = Date.UTC(2026, 2, 5, 0, 30)
  const at = (...day: [number, number, number, number]) => Date.UTC(...day) / 1000
  const days = dayBuckets(
    [
      { verdict: 'approved', timestamp: at(2026, 2, 5, 0) },
      { verdict: 'declined', timestamp: at(2026, 2, 4, 23) },
      { verdict: 'other', timestamp: at(2026, 1, 4, 0) },
      { verdict: 'approved', timestamp: at(2026, 1, 3, 23) },
    ],
    now,
  )
  expect(days.length).toBe(30)
  // The first of thirty days is 4 February; the entry from 23:00 on the 3rd appears nowhere.
  expect(days[0]).toEqual({ day: '2026-02-04', approved: 0, declined: 0, other: 1 })
  expect(days.slice(-2)).toEqual([
    { day: '2026-03-04', approved: 0, declined: 1, other: 0 },
    { day: '2026-03-05', approved: 1, declined: 0, other: 0 },
  ])
})
