import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { kvStore } from '#lib/kvStore.ts'

import { receiptHash } from './core/receiptHash.ts'
import { proposeReceipt } from './proposeReceipt.ts'
import { changeReceipts, listReceipts, onReceiptsChange } from './receiptStore.ts'
import { recordSwap } from './recordSwap.ts'
import { declineReceipt, settleAfter, settlePolicyReceipt, settleReceipt } from './settleReceipt.ts'
import { signPendingReceipts } from './signPendingReceipts.ts'

const HALF_HOUR = 1_800_000
const permissions = { maxTradeUsd: 50, disabledTools: [], privacyEnabled: true }
const meta = { provider: 'local', model: 'm', permissions } as const
const ran = { chainId: 'monad', hash: '0x1', summary: 'done' }

const propose = (tool: string) => proposeReceipt({ tool, args: {} }, meta)
const statuses = async () => (await listReceipts()).map(({ decision }) => decision.status)

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 0 })
  await kvStore.clear()
})
afterEach(() => void vi.useRealTimers())

test('a proposal keeps texts and permissions, and nothing else of the settings', async () => {
  const settings = { ...permissions, cloudKey: 'sk-secret' }
  await proposeReceipt(
    { tool: 'swap', args: { from: 'MON', to: '', amount: 5 } },
    { ...meta, permissions: settings, prompt: 'x'.repeat(600) },
  )
  const [receipt] = await listReceipts()
  expect(receipt).toMatchObject({ nonce: 1, prev: null, prompt: 'x'.repeat(500) })
  expect(receipt?.action.args).toEqual({ from: 'MON' })
  expect(receipt?.agent.permissions).toEqual(permissions)
})

test('proposals made at once form one chain, which counts on beyond the 200 that are kept', async () => {
  await Promise.all(Array.from({ length: 202 }, () => propose('send')))
  const receipts = await listReceipts()
  expect(receipts.map(({ nonce }) => nonce)).toEqual(Array.from({ length: 200 }, (_, at) => 202 - at))
  expect(receipts.slice(0, -1).map(({ prev }) => prev)).toEqual(receipts.slice(1).map(receiptHash))
})

test('a group settles its newest open proposal, and a decision is final', async () => {
  const older = await propose('pay')
  const newer = await propose('pay_link')
  await propose('send')
  expect(await settleReceipt('pay', ran)).toBe(newer)
  await declineReceipt(newer)
  await settlePolicyReceipt(older, ran, '0xkey')
  expect(await settleReceipt('pay', ran)).toBeNull()
  expect(await statuses()).toEqual(['proposed', 'approved', 'policy'])
})

test('the proposal of an earlier page is approved only by what began there', async () => {
  await propose('swap')
  await changeReceipts((receipts) => receipts.map((receipt) => ({ ...receipt, id: 'of another page' })))
  vi.setSystemTime(HALF_HOUR)
  expect(await settleReceipt('swap', ran)).toBeNull()
  expect(await settleReceipt('swap', ran, HALF_HOUR)).toBeNull()
  expect(await settleReceipt('swap', ran, 1)).toBe('of another page')
})

test('a proposal can be settled for exactly half an hour, and then expires', async () => {
  await propose('send')
  await propose('swap')
  vi.setSystemTime(HALF_HOUR)
  expect(await settleReceipt('send', ran)).not.toBeNull()
  vi.setSystemTime(HALF_HOUR + 1)
  expect(await settleReceipt('swap', ran)).toBeNull()
  expect((await listReceipts())[0]?.decision).toEqual({ status: 'expired', decidedAt: HALF_HOUR })
})

test('a signing pass keeps what was decided while it waited, and leaves a refusal for the next', async () => {
  await declineReceipt(await propose('swap'))
  await declineReceipt(await propose('sell'))
  await propose('send')
  const sign = async (text: string) => {
    if (text.includes('sell')) throw new Error('locked')
    await settleReceipt('send', ran)
    return '0xfirst'
  }
  expect(await signPendingReceipts(sign, '0xme')).toBe(1)
  expect(await signPendingReceipts(async () => '0xsecond', '0xme')).toBe(2)
  expect(await statuses()).toEqual(['approved', 'declined', 'declined'])
  expect((await listReceipts()).map(({ signer }) => signer?.signature)).toEqual([
    '0xsecond',
    '0xsecond',
    '0xfirst',
  ])
})

test.each([
  ['done', 'approved', 'MON to bob'],
  ['unsure', 'approved', 'MON to bob (unconfirmed)'],
  ['reverted', 'declined', undefined],
])('a panel closed during a payment that ends %s leaves its receipt %s', async (is, status, summary) => {
  const id = await propose('send')
  // A few turns of the store, in which a decline that didn't wait would be written.
  const paying = listReceipts()
    .then(listReceipts)
    .then(() => ({ is, hash: '0x2' }))
  void settleAfter('send', paying, () => ({ chainId: 'monad', summary: 'MON to bob' }))
  await declineReceipt(id)
  const [receipt] = await listReceipts()
  expect([receipt?.decision.status, receipt?.execution?.summary]).toEqual([status, summary])
})

test('listeners hear of changes only, even after one of them throws', async () => {
  const heard = vi.fn<() => void>()
  const stops = [onReceiptsChange(() => void JSON.parse('{')), onReceiptsChange(heard)]
  await propose('send')
  await settleReceipt('swap', ran)
  await signPendingReceipts(async () => '0x', '0xme')
  for (const stop of stops) stop()
  expect(heard).toHaveBeenCalledTimes(1)
})

test('only a new swap that went through settles a proposal', async () => {
  const swap = { ts: 1, fromChainId: 'base', inSymbol: 'ETH', outSymbol: 'USDC', explorer: '', failed: false }
  await recordSwap({ ...swap, hash: '0xold' })
  await propose('sell')
  await recordSwap({ ...swap, hash: '0xold' })
  await recordSwap({ ...swap, hash: '0xbegunBefore', ts: -1 })
  await recordSwap({ ...swap, hash: '' })
  await recordSwap({ ...swap, hash: '0xbad', failed: true })
  await recordSwap({ ...swap, hash: '0xnew' })
  expect((await listReceipts())[0]?.execution).toMatchObject({
    chainId: 'base',
    hash: '0xnew',
    summary: 'ETH → USDC',
  })
})
