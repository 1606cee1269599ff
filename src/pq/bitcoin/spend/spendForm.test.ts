/*
 * Checks the rules of the send form: which text is an address on which network, which problem is
 * named first, what Max comes to and which fee rate an estimate suggests. Several amounts lie a
 * single satoshi to either side of a limit, so a changed size or dust threshold shows at once.
 */
import { expect, test } from 'vitest'

import type { PqbtcLevel } from '#core/pq/bitcoin/vaultRecords.ts'

import { isBtcAddressFor, maxSendable, spendCost, type SpendForm, spendFormProblem } from './spendForm.ts'
import { suggestedFeeRate } from './suggestedFeeRate.ts'

const KEY = 'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu'
const VAULT = 'bc1qrp33g0q5c5txsp9arysrx4k6zdkfs4nce4xj0gdcccefvpysxf3qccfmv3'

// Bech32 may be all capitals but not mixed, and without its last character the checksum fails.
test.each([
  [KEY, 'mainnet', true],
  [` ${KEY.toUpperCase()} `, 'mainnet', true],
  ['1BvBMSEYstWetqTFn5Au4m4GFg7xJaNVN2', 'mainnet', true],
  ['tb1qw508d6qejxtdg4y5r3zarvary0c5xw7kxpjzsx', 'testnet4', true],
  [KEY, 'testnet4', false],
  [KEY.replace('bc1', 'BC1'), 'mainnet', false],
  [KEY.slice(0, -1), 'mainnet', false],
] as const)('%s on %s is an address: %s', (text, network, isOne) => {
  expect(isBtcAddressFor(text, network)).toBe(isOne)
})

// The checks run in order, so a bad address hides a missing amount. Of 10,000 sat, 7,288 are left
// after fee and anchor: 6,958 leaves 330 for change, which is enough, 6,959 leaves 329, and 7,289
// is one more than there is.
test.each<[PqbtcLevel, Partial<SpendForm>, ReturnType<typeof spendFormProblem>]>([
  ['fast2', {}, undefined],
  ['fast2', { to: 'mira', amount: undefined }, 'address'],
  ['fast2', { amount: undefined, feeRate: 0 }, 'amount'],
  ['fast2', { feeRate: 0.5 }, 'feeRate'],
  ['fast2', { feeRate: 501 }, 'feeRate'],
  ['fast2', { feeRate: NaN }, 'feeRate'],
  ['fast2', { amount: 293n }, 'dustAmount'],
  ['fast2', { amount: 294n }, undefined],
  ['fast2', { to: VAULT, amount: 329n }, 'dustAmount'],
  // 1,236 vB with change: 2,472 sat of fee, 240 for the anchor.
  ['fast2', { amount: 6958n }, undefined],
  ['fast2', { amount: 6959n }, 'dustChange'],
  ['fast2', { amount: 7289n }, 'tooMuch'],
  // The earlier sets have shorter scripts.
  ['slow', { amount: 6959n }, undefined],
  ['fast2', { amount: 'max' }, undefined],
  ['fast2', { amount: 'max', coinSats: 2800n }, 'coinTooSmall'],
])('a coin at "%s" with %o has the problem %s', (level, changed, problem) => {
  const form: SpendForm = {
    network: 'mainnet',
    level,
    coinSats: 10_000n,
    to: KEY,
    amount: 5000n,
    feeRate: 2,
    ...changed,
  }
  expect(spendFormProblem(form)).toBe(problem)
})

test('Max leaves the fee and the anchor, and is nothing without a fee rate', () => {
  const form = { network: 'mainnet', level: 'fast2', coinSats: 10_000n, to: KEY, feeRate: 2 } as const
  const { fee } = spendCost({ ...form, amount: 'max' })
  expect(maxSendable(form)).toBe(10_000n - fee - 240n)
  // NaN must not reach the fee calculation; the answer is zero instead.
  expect(maxSendable({ ...form, feeRate: NaN })).toBe(0n)
})

// The high estimate comes down to 500, as the form refuses 501.
test.each([
  [1, 2],
  [3.33, 4.2],
  [1000, 500],
])('an estimate of %d suggests %d', (estimate, rate) => {
  expect(suggestedFeeRate(estimate)).toBe(rate)
})
