import 'fake-indexeddb/auto'

import { afterAll, expect, test, vi } from 'vitest'

import { isoWeekOf } from '#core/social/records/isoWeek.ts'
import { KIND_JOIN, KIND_STATEMENT } from '#core/social/records/kinds.ts'
import { pnlStatementText } from '#core/social/records/pnlStatement.ts'
import { brethelMembersTopic, brethelPnlTopic } from '#core/social/records/topics.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { kvStore } from '#lib/kvStore.ts'
import { orThrow } from '#lib/outcome.ts'
import type { SwapRecord } from '#portfolio/activity/swapRecords.ts'
import { foundBrethel, loadBrethel } from '#social/graph/brethels.ts'
import { brethelMembers } from '#social/graph/members.ts'
import { inscribeText } from '#social/inscription/inscribeText.ts'
import { socialWorld } from '#social/testing/socialWorld.ts'
import { inscribeAs } from '#world/social/inscribeAs.ts'

import { brethelStatements, pnlBoard } from './pnlBoard.ts'
import { publishPnlStatement } from './publishPnlStatement.ts'
import type { StatementRow } from './readStatement.ts'
import { pnlOfWeek, weeklyPnl } from './weeklyPnl.ts'

const { world, keyring, newPersona } = await socialWorld()
afterAll(() => world.close())

const WEEK = isoWeekOf(Date.now() / 1000)

test('a member’s signed week is on its board, whatever strangers file there', async () => {
  const [member, stranger] = [await newPersona(), await newPersona()]
  const [account] = (await keyring.state()).accounts
  if (!account) throw new Error('No account')
  const here = orThrow(await foundBrethel(member, { name: 'Here', about: '', open: true })).id
  const there = orThrow(await foundBrethel(member, { name: 'There', about: '', open: true })).id
  const result = { period: WEEK, cents: -123_405, trades: 7 }
  orThrow(await publishPnlStatement(member, here, result, { account, keyring }))
  orThrow(await publishPnlStatement(stranger, here, result))

  const [row, ...others] = await brethelStatements(here, WEEK)
  expect(others).toEqual([])
  expect(row).toMatchObject({ ...result, signed: true, wallet: account.evmAddress.toLowerCase() })

  // Copied to another Brethel's board, the signature proves nothing.
  const sig = await keyring.signPersonalMessage(account.id, pnlStatementText(member.address, here, result))
  const copied = { w: 1, t: 'pnl', ...result, wallet: account.evmAddress, sig }
  orThrow(await inscribeText(member, KIND_STATEMENT, brethelPnlTopic(there), JSON.stringify(copied)))
  expect(await brethelStatements(there, WEEK)).toMatchObject([{ signed: false, wallet: null }])
})

test('a late member’s result is on the board, whoever joined before and after with junk', async () => {
  const engine = await world.evm('monad')
  const founder = await newPersona()
  const { id } = orThrow(await foundBrethel(founder, { name: 'Crowd', about: '', open: true }))
  const everybody = Array.from({ length: 200 }, (_, at) => at)
  const write = (at: number, record: object, kind: number, ref: Hex) =>
    inscribeAs(engine, `0x${String(at + 1).padStart(40, 'c')}`, {
      text: JSON.stringify({ w: 1, ...record }),
      kind,
      ref,
    })
  for (const at of everybody) await write(at, { t: 'join' }, KIND_JOIN, brethelMembersTopic(id))
  // The first hundred joined only to be in the way.
  const isJunk = (at: number) => at < 100
  for (const at of everybody.toReversed()) {
    const statement = { t: 'pnl', period: isJunk(at) ? '2020-W01' : WEEK, cents: at, trades: 1 }
    await write(at, statement, KIND_STATEMENT, brethelPnlTopic(id))
  }
  const rows = await brethelStatements(id, WEEK)
  expect(rows.map(({ cents }) => cents).toSorted((one, other) => one - other)).toEqual(
    everybody.filter((at) => !isJunk(at)),
  )
  const brethel = await loadBrethel(id)
  expect(brethel && (await brethelMembers(brethel))).toHaveLength(201)
})

test('a signature by another key is not published', async () => {
  const member = await newPersona()
  const accounts = (await keyring.state()).accounts
  const [mine, other] = accounts
  if (!mine || !other) throw new Error('No accounts')
  const lying = {
    signPersonalMessage: (_: string, text: string) => keyring.signPersonalMessage(other.id, text),
  }
  const outcome = await publishPnlStatement(
    member,
    `0x${'ab'.repeat(32)}`,
    { period: WEEK, cents: 1, trades: 1 },
    { account: mine, keyring: lying },
  )
  expect(outcome).toMatchObject({
    is: 'unsent',
    error: { message: 'That signature did not verify, so nothing was published.' },
  })
})

test('a board has the signed weeks first, and adds them up', () => {
  const row = (author: string, cents: number, signed: boolean): StatementRow => ({
    author: `0x${author}`,
    period: WEEK,
    cents,
    trades: 1,
    signed,
    wallet: null,
    at: 1,
  })
  const board = pnlBoard([row('a', 100, true), row('b', 5000, false), row('c', 300, true)])
  expect(board.rows.map(({ author }) => author)).toEqual(['0xc', '0xa', '0xb'])
  expect(board).toMatchObject({ total: 400, signed: 2 })
})

test('a week’s result counts what was realised in it, from seconds and milliseconds alike', () => {
  const monday = Date.UTC(2026, 0, 26) / 1000
  const swap = (ts: number, sold: [string, number], got: [string, number], usdValue: number): SwapRecord => ({
    hash: String(ts),
    ts,
    fromChainId: 'monad',
    inSymbol: sold[0],
    inAmount: sold[1],
    outSymbol: got[0],
    outAmount: got[1],
    usdValue,
    explorer: '',
    failed: false,
  })
  const records = [
    swap((monday + 100) * 1000, ['MOON', 5], ['USDC', 100], 100),
    swap(monday + 50, ['MOON', 5], ['USDC', 75], 75),
    swap(monday - 50, ['USDC', 100], ['MOON', 10], 100),
    { ...swap(monday + 60, ['MOON', 1], ['USDC', 1000], 1000), failed: true },
  ]
  expect(pnlOfWeek(records, '2026-W05')).toEqual({ cents: 7500, trades: 2 })
  expect(pnlOfWeek(records, '2026-W04')).toEqual({ cents: 0, trades: 1 })
  expect(pnlOfWeek(records, '2026-W06')).toEqual({ cents: 0, trades: 0 })
  expect(pnlOfWeek(records, '2025-W53')).toBeUndefined()
})

test('swaps that can’t be read are no week without trades', async () => {
  vi.spyOn(kvStore, 'get').mockRejectedValueOnce(new Error('The store is closed'))
  await expect(weeklyPnl(WEEK)).rejects.toThrow('closed')
})
