import { sha256, stringToBytes } from 'viem'
import { describe, expect, test } from 'vitest'

import { isBrethelMember } from './isBrethelMember.ts'
import { isoWeekOf, isoWeekRange } from './isoWeek.ts'
import * as payloads from './payloads.ts'
import { checkPnlStatement, formatUsdCents } from './pnlStatement.ts'
import * as topics from './topics.ts'

const ID = `0x${'ab'.repeat(32)}`
const ADDRESS = `0x${'cd'.repeat(20)}` as const
const SIG = `0x${'ef'.repeat(65)}` as const
const upper = (hex: string) => `0x${hex.slice(2).toUpperCase()}` as const

describe('topics', () => {
  test.each([
    [`zelvar.profile.v1\n${ADDRESS}`, topics.profileTopic(upper(ADDRESS))],
    ['zelvar.brethels.v1\nregistry', topics.BRETHEL_REGISTRY_TOPIC],
    [`zelvar.brethel.members.v1\n${ID}`, topics.brethelMembersTopic(ID)],
    [`zelvar.brethel.invite.v1\n${ID}\n${ADDRESS}`, topics.brethelInviteTopic(upper(ID), ADDRESS)],
    [`zelvar.brethel.feed.v1\n${ID}`, topics.brethelFeedTopic(ID)],
    [`zelvar.brethel.pnl.v1\n${ID}`, topics.brethelPnlTopic(ID)],
    ['zelvar.calls.v1\nopen', topics.CALLS_TOPIC],
    ['zelvar.news.v1\nItem', topics.newsTopic('Item')],
    ['zelvar.lens.v1\n42', topics.lensTopic('42')],
  ])('%j is hashed', (text, topic) => {
    expect(topic).toBe(sha256(stringToBytes(text)))
  })

  test('take only ids and addresses', () => {
    expect(() => topics.brethelInviteTopic(ADDRESS, ADDRESS)).toThrow('Not a brethel id')
    expect(() => topics.brethelInviteTopic(ID, `${ADDRESS}\n`)).toThrow('Not an address')
  })
})

describe('payloads', () => {
  const week = { period: '2026-W01', cents: -5, trades: 2 }

  test.each([
    [payloads.encodeProfilePost({ bio: ' <b> ', name: 'Ann' }), '"t":"profile","name":"Ann","bio":"b"'],
    [
      payloads.encodeBrethelCharter({ name: 'Us', about: '', open: 'true' as never }),
      '"t":"brethel","name":"Us","about":"","open":false',
    ],
    [payloads.encodeJoinPost(), '"t":"join"'],
    [payloads.encodeInvitePost(), '"t":"invite"'],
    [
      payloads.encodeStatementPost({ sig: upper(SIG), wallet: upper(ADDRESS), ...week }),
      `"t":"pnl","period":"2026-W01","cents":-5,"trades":2,"wallet":"${ADDRESS}","sig":"${SIG}"`,
    ],
    [
      payloads.encodeCallPost({ token: upper(ADDRESS), note: 'up' }),
      `"t":"call","token":"${ADDRESS}","note":"up"`,
    ],
  ])('%s is written in its fixed order', (text, fields) => {
    expect(text).toBe(`{"w":1,${fields}}`)
  })

  test('what could not be read is not written', () => {
    expect(() => payloads.encodeProfilePost({ name: '\u200b<>', bio: 'a' })).toThrow(
      'A profile needs a name.',
    )
    expect(() => payloads.encodeBrethelCharter({ name: '🙂', about: '', open: true })).toThrow(
      'two characters',
    )
    expect(() => payloads.encodeCallPost({ token: ID, note: '' })).toThrow('Not a token address')
  })

  test.each([
    ['profile', { name: `\u202e${'a'.repeat(40)}`, bio: 7 }, { name: 'a'.repeat(30), bio: '' }],
    ['profile', { name: ' ' }, null],
    ['brethel', { name: '<Us>', about: 'a', open: true }, { name: 'Us', about: 'a', open: true }],
    ['brethel', { name: 'U' }, null],
    ['pnl', { ...week, verified: true }, week],
    ['pnl', { ...week, wallet: ADDRESS }, null],
    ['call', { token: upper(ADDRESS), note: 'a\nb' }, { token: ADDRESS, note: 'a b' }],
    ['call', { token: [ADDRESS] }, null],
  ] as const)("a stranger's %s %j reads as %j", (t, fields, read) => {
    const decode = {
      profile: payloads.decodeProfilePost,
      brethel: payloads.decodeBrethelCharter,
      pnl: payloads.decodeStatementPost,
      call: payloads.decodeCallPost,
    }[t]
    expect(decode(JSON.stringify({ w: 1, t, ...fields }))).toEqual(read)
  })

  test('only a short object of the version and type is one', () => {
    const join = '{"w":1,"t":"join"}'
    expect(payloads.readSocialPayload(join.padEnd(4000), 'join')).toEqual({ w: 1, t: 'join' })
    const others = [join.padEnd(4001), ` ${join}`, `[${join}]`, join.replace('1', '2'), '{', null]
    for (const text of [...others, payloads.encodeInvitePost()])
      expect(payloads.readSocialPayload(text, 'join')).toBeNull()
  })

  test.each([
    [{ period: '2021-W53' }, 'Not a week.'],
    [{ cents: -1e11 - 1 }, 'Not an amount.'],
    [{ cents: 0.5 }, 'Not an amount.'],
    [{ trades: -1 }, 'Not a trade count.'],
    [{ sig: SIG }, 'Not a wallet address.'],
    [{ wallet: ADDRESS, sig: ID }, 'Not a signature.'],
  ])('a statement with %j: %s', (fields, message) => {
    expect(() => checkPnlStatement({ ...week, ...fields })).toThrow(message)
  })
})

test.each([
  [upper(ADDRESS), false, false, false, true],
  ['0x01', true, true, false, true],
  ['0x01', false, true, true, true],
  ['0x01', false, true, false, false],
  ['0x01', true, false, true, false],
])('%s, open %s, joined %s, invited %s: a member is %s', (address, open, joined, invited, member) => {
  expect(isBrethelMember({ founder: ADDRESS, open }, address, joined, invited)).toBe(member)
})

test.each([
  ['2020-W53', '2020-12-28'],
  ['2021-W01', '2021-01-04'],
  ['2026-W01', '2025-12-29'],
  ['2026-W53', '2026-12-28'],
  ['2024-W09', '2024-02-26'],
])('the week %s begins on %s', (label, monday) => {
  const start = Date.parse(monday) / 1000
  const end = start + 7 * 86_400
  expect(isoWeekRange(label)).toEqual([start, end])
  const inWeek = [start - 1, start, end - 1, end].map((time) => isoWeekOf(time) === label)
  expect(inWeek).toEqual([false, true, true, false])
})

test.each(['2021-W53', '2026-W00', '2026-W1', '1999-W01'])('%s is no week', (label) => {
  expect(isoWeekRange(label)).toBeNull()
})

test('cents read as dollars', () => {
  expect([-123_405, 5, 0].map(formatUsdCents)).toEqual(['-$1,234.05', '$0.05', '$0.00'])
})
