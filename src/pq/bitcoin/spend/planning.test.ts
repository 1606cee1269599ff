/*
 * Checks which change key a plan request picks, which destinations and views it refuses, and which
 * coins a speed-up takes at what fee. The cases share one fixed view and pass the time in, so they
 * need neither a network nor a clock.
 */
import { describe, expect, test } from 'vitest'

import type { PqbtcKeyView, PqbtcVaultView } from '#pq/bitcoin/chain/PqbtcVaultView.ts'

import { buildPlanRequest } from './buildPlanRequest.ts'
import { bumpChildVsize, selectFeeCoins } from './selectFeeCoins.ts'

const SCANNED = 1_800_000_000
/**
 * The addresses are in lower case because a destination is lower-cased before it is compared with
 * them.
 */
const keyAt = (index: number): PqbtcKeyView => ({
  network: 'mainnet',
  level: 'fast',
  index,
  keyId: `key ${index}`,
  address: `address ${index}`,
  scriptPubKey: '',
  bits: 72,
  state: 'fresh',
  coins: [],
  hasHistory: false,
})
/**
 * Keys of both levels share an address at the same index, so `address 2` is held for fast and
 * fast2 alike.
 */
const view: PqbtcVaultView = {
  network: 'mainnet',
  keys: [0, 1, 2, 3, 4].flatMap((index) => [keyAt(index), { ...keyAt(index), level: 'fast2' as const }]),
  balance: 0,
  rescue: 0,
  unconfirmed: 0,
  next: { fast: 3, slow: 0, fast2: 1, slow2: 6 },
  history: [],
  toReconcile: [],
  scannedAt: SCANNED,
}
const coin = { txid: 'ab'.repeat(32), vout: 1, value: 90_000, confirmed: true, needsRescue: false }
const spend = { to: 'bc1q', feeRate: 2, previousTxHex: '02' }

describe('a request for a plan', () => {
  // Change starts one past `next`. For fast2 that is 1 + 1 = 2, and with 2 and 3 taken it moves on
  // to 4. The last row takes one address from `shown` and one from `held`, which have to count
  // together.
  test.each([
    [{}, [], { level: 'fast2', index: 2 }],
    [{ changeLevel: 'fast' }, [], { level: 'fast', index: 4 }],
    [{ changeLevel: 'slow2' }, [], { level: 'slow2', index: 7 }],
    [{}, ['address 2', 'address 3'], { level: 'fast2', index: 4 }],
    [{ shown: new Set(['address 2']) }, ['address 3'], { level: 'fast2', index: 4 }],
  ] as const)('with %o leaves the receive address and %j to others', (changed, held, change) => {
    // 600 seconds is the oldest view still accepted; the last test of this group shows that 601 is
    // refused.
    const request = buildPlanRequest(
      view,
      { key: keyAt(2), coin },
      { ...spend, amount: 5000n, ...changed },
      new Set(held),
      SCANNED + 600,
    )
    expect(request).toMatchObject({
      level: 'fast',
      index: 2,
      amount: '5000',
      utxo: { value: '90000' },
      change,
    })
  })

  test.each<[string, Partial<PqbtcKeyView>]>([
    ['has a deposit', { state: 'funded', hasHistory: true }],
    ['change goes to', { reserved: true }],
    ['a transfer waits for', { address: 'held' }],
  ])('pays no own address that %s: one of the two would be lost', (_, change) => {
    // Capitals and spaces around the address must not hide that it is the vault's own.
    const askFor = (own: PqbtcKeyView) =>
      buildPlanRequest(
        { ...view, keys: [...view.keys, own] },
        { key: keyAt(2), coin },
        { ...spend, to: ` ${own.address.toUpperCase()} `, amount: 'max' },
        new Set(['held']),
        SCANNED,
      )
    const own = { ...keyAt(4), address: 'own' }
    // The unchanged key passes, so the refusal below comes from the change alone. The request
    // keeps the destination as typed.
    expect(askFor(own)).toMatchObject({ to: ' OWN ' })
    expect(() => askFor({ ...own, ...change })).toThrow('a vault address that is already used')
  })

  test('for everything has no change, and an old view gives none at all', () => {
    const ask = (now: number) =>
      buildPlanRequest(view, { key: keyAt(2), coin }, { ...spend, amount: 'max' }, new Set(), now)
    expect(ask(SCANNED)).toMatchObject({ amount: 'max', change: null })
    expect(() => ask(SCANNED + 601)).toThrow('out of date')
  })
})

describe('coins for a speed-up', () => {
  const coinOf = (value: number, confirmed = true) => ({ txid: String(value), vout: 0, value, confirmed })
  const parent = { vsize: 1100, fee: '1100' }

  // One coin makes a child of 83 + 68 = 151 vB. At rate 10 that is 10 * (1100 + 151) - 1100 =
  // 11,410; with two coins, 219 vB and 12,090. At rate 1 the parent has paid its share, which
  // leaves 151.
  test.each([
    ['one that suffices', [coinOf(20_000)], 10, [20_000], 11_410n],
    ['the largest first', [coinOf(300), coinOf(9000), coinOf(6000)], 10, [9000, 6000], 12_090n],
    ['for a rate that the spend has already, only the fee of the child', [coinOf(20_000)], 1, [20_000], 151n],
  ])('are %s', (_, utxos, rate, values, fee) => {
    const picked = selectFeeCoins(utxos, parent, rate)
    expect(picked?.coins.map(({ value }) => value)).toEqual(values)
    expect(picked?.fee).toBe(fee)
  })

  test('have to be confirmed, leave something over, and be twenty at most', () => {
    expect(selectFeeCoins([coinOf(20_000, false)], parent, 10)).toBeUndefined()
    // 11,464: with the anchor's 240 and without the fee, exactly 294 is left.
    const least = 294 - 240 + 11_410
    expect(selectFeeCoins([coinOf(least)], parent, 10)?.fee).toBe(11_410n)
    expect(selectFeeCoins([coinOf(least - 1)], parent, 10)).toBeUndefined()
    // Twenty coins must bring 24,384 sat, so 1,220 each. Nineteen of them come to 23,420 with the
    // anchor, less than their fee of 23,650.
    const twenty = 10 * (1100 + bumpChildVsize(20)) - 1100 + 294 - 240
    const many = (count: number) => Array.from({ length: count }, () => coinOf(Math.ceil(twenty / 20)))
    expect(selectFeeCoins(many(20), parent, 10)?.coins).toHaveLength(20)
    expect(selectFeeCoins(many(19), parent, 10)).toBeUndefined()
  })
})
