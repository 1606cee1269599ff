/*
 * Runs planOfflineTransfer() on one base input, with a few fields changed per case. The table
 * compares the note codes, in order, and whether a transaction came out. The last test looks at
 * the finished token transaction field by field.
 */
import { parseEther } from 'viem'
import { expect, test } from 'vitest'

import { type OfflinePlanInput, planOfflineTransfer } from './planOfflineTransfer.ts'

const OWN = '0x7E5F4552091A69125d5DfCb7b8C2659029395Bdf'
const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'
const HOUR = 3_600_000
/**
 * The tip is above the fee on purpose, so that the cap on it shows. Tripled, the fee is 300, which
 * makes the ceiling 18,000,000 wei for a native payment and 45,000,000 for a token. The two cases
 * for insufficient funds and gas leave exactly one wei less.
 */
const fees = { maxFeePerGas: 100n, maxPriorityFeePerGas: 900n }
const snapshot = {
  address: OWN,
  chainId: 143,
  nonce: 12,
  ...fees,
  balanceWei: parseEther('20'),
  at: 0,
} as const

/**
 * Of the 20 held, paying 11 leaves 9 and paying 9 leaves 11, on either side of the reserve.
 */
const plan = (more: Partial<OfflinePlanInput>) =>
  planOfflineTransfer({
    snapshot,
    pendingCount: 0,
    pendingSpendWei: 0n,
    to: MIRA.toLowerCase(),
    token: 'native',
    amountRaw: 5n,
    nowMs: 0,
    ...more,
  })

/** With "!" it can't be signed. */
test.each<[string, Partial<OfflinePlanInput>]>([
  ['bad-address!', { to: '0x12' }],
  ['bad-amount!', { amountRaw: 0n }],
  ['bad-token!', { token: 'usdc' }],
  ['snapshot-old!', { nowMs: 15 * 24 * HOUR }],
  ['snapshot-stale self-send', { nowMs: 25 * HOUR, to: OWN }],
  ['insufficient-funds!', { amountRaw: parseEther('20') - 17_999_999n }],
  ['insufficient-gas!', { token: USDC, pendingSpendWei: parseEther('20') - 44_999_999n }],
  ['insufficient-token!', { token: USDC, tokenBalanceRaw: 4n }],
  ['insufficient-token!', { token: USDC, tokenBalanceRaw: 9n, pendingTokenRaw: 5n, pendingCount: 1 }],
  ['low-reserve', { amountRaw: parseEther('11') }],
  ['kept!', { snapshot: { ...snapshot, runsCode: true }, amountRaw: parseEther('11') }],
  ['', { snapshot: { ...snapshot, runsCode: true }, amountRaw: parseEther('9') }],
  ['reserve!', { amountRaw: parseEther('6'), pendingCount: 1, pendingSpendWei: parseEther('5') }],
  ['queued-behind', { pendingCount: 2 }],
])('%s', (codes, input) => {
  const { notes, tx } = plan(input)
  // An empty string in the table expects no notes at all.
  expect(notes.map(({ level, code }) => (level === 'block' ? `${code}!` : code)).join(' ')).toBe(codes)
  expect(tx.to === undefined).toBe(codes.endsWith('!'))
})

test('a token payment calls its contract, behind the queue, with room for fees to rise', () => {
  // The selector of transfer, then recipient and amount, each padded to 32 bytes.
  const data = `0xa9059cbb${MIRA.slice(2).toLowerCase().padStart(64, '0')}${'5'.padStart(64, '0')}`
  expect(plan({ token: USDC.toLowerCase(), pendingCount: 2 })).toMatchObject({
    tx: {
      to: USDC,
      value: 0n,
      data,
      nonce: 14,
      gas: 150_000n,
      maxFeePerGas: 300n,
      maxPriorityFeePerGas: 300n,
    },
    feeCeilingWei: 45_000_000n,
  })
})
