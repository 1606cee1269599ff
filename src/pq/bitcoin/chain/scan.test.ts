/*
 * Checks the path from scanned keys and transactions to the vault view, then the key scan and the
 * amount helpers. Small builders make up a chain in which key 1 has address `vault1` and script
 * `00201`, and `view` puts it through `summariseVault` without a network. The scan test swaps key
 * ring and explorer for functions that note which keys were asked for.
 */
import { describe, expect, test } from 'vitest'

import type { PqbtcKeyStatus, PqbtcPlan } from '#core/pq/bitcoin/vaultRecords.ts'

import { formatSats, parseBtcAmount } from './btcAmount.ts'
import type { BtcTx } from './createEsploraClient.ts'
import { fundedVaultCoins } from './fundedVaultCoins.ts'
import { mainnetDepositCap } from './pqbtcNetworks.ts'
import { scanVaultKeys } from './scanVaultKeys.ts'
import { summariseVault } from './summariseVault.ts'

const keyOf = (index: number, known: Partial<PqbtcKeyStatus> = {}): PqbtcKeyStatus => ({
  network: 'testnet4',
  level: 'fast2',
  index,
  keyId: `key${index}`,
  address: `vault${index}`,
  scriptPubKey: `0020${index}`,
  bits: 72,
  ...known,
})

/**
 * Grows with each transaction built, so one built later has the greater height and counts as
 * newer.
 */
let blocks = 100
/**
 * `change` is spread last, so `from(0, 'in')` replaces the outside input by one from `vault0` and
 * makes a deposit into a spend.
 */
const pays = (txid: string, to: Record<string, number>, change: Partial<BtcTx> = {}): BtcTx => ({
  txid,
  confirmed: true,
  height: ++blocks,
  vin: [{ txid: 'outside', vout: 0, address: 'friend' }],
  vout: Object.entries(to).map(([address, value]) => ({ address, value, script: address })),
  ...change,
})
const from = (index: number, txid: string, vout = 0) => ({ vin: [{ txid, vout, address: `vault${index}` }] })

const view = (...keys: { status: PqbtcKeyStatus; txs?: BtcTx[] }[]) =>
  summariseVault(
    'testnet4',
    { fast: [], slow: [], slow2: [], fast2: keys.map(({ status, txs = [] }) => ({ status, txs })) },
    1000,
  )

describe('a view of the vault', () => {
  const deposit = pays('in', { vault0: 5000 })

  // The 2000 need rescue, so they stay out of `unconfirmed` too, which is 0. In the history they
  // still come first, as unconfirmed rows do.
  test('counts one coin of a key, the largest', () => {
    const smaller = pays('more', { vault0: 2000 }, { confirmed: false })
    const { balance, rescue, unconfirmed, keys, next, history } = view({
      status: keyOf(0),
      txs: [smaller, deposit],
    })
    expect({ balance, rescue, unconfirmed }).toEqual({ balance: 5000, rescue: 2000, unconfirmed: 0 })
    expect(keys[0]).toMatchObject({ state: 'funded', coins: [{ txid: 'in' }, { txid: 'more' }] })
    expect(next.fast2).toBe(1)
    expect(history.map(({ txid }) => txid)).toEqual(['more', 'in'])
  })

  // The 5000 of `in` leave as 3000 to a friend, 1500 to key 1, 240 to the anchor and 260 as fee.
  // Both keys list the spend, yet it gives one row.
  test('tells a payment from its change, its anchor and its fee', () => {
    const spend = pays(
      'out',
      { friend: 3000, vault1: 1500, anchor: 240 },
      { ...from(0, 'in'), fee: 260, confirmed: false },
    )
    // Without an address, only the script tells this output from a payment; if it were missed, the
    // withdrawal would show 3240.
    spend.vout[2] = { script: '51024e73', value: 240 }
    const seen = view({ status: keyOf(0), txs: [spend, deposit] }, { status: keyOf(1), txs: [spend] })
    expect(seen).toMatchObject({ balance: 1500, unconfirmed: 1500, rescue: 0 })
    expect(seen.history).toMatchObject([
      { kind: 'withdrawal', amount: 3000, fee: 260 },
      { kind: 'deposit', amount: 5000 },
    ])
    expect(seen.toReconcile).toEqual([{ level: 'fast2', index: 0, spendTxid: 'out' }])
    expect(fundedVaultCoins(seen)).toEqual([])
  })

  const utxo = { txid: 'in', vout: 0, value: '5000' }
  const plan = { utxo, outputs: [{ role: 'change', script: '00201', value: '1' }] } as PqbtcPlan
  // The script of key 1, `00201`, sits inside `unsignedTx`, so a use reserves key 1 even where no
  // plan is known.
  const use = { txid: 'out', unsignedTx: 'aa00201bb', at: 0 }
  const spendOf = (txid: string, confirmed = true) =>
    pays(txid, { friend: 1 }, { ...from(0, 'in'), confirmed })
  // A row holds the state, what the key ring knows, the transactions seen and the fields to
  // compare. A conflict takes two different spends: two on the chain, or a `use` whose txid
  // differs from the chain's or from `spent`.
  test.each<[string, Partial<PqbtcKeyStatus>, BtcTx[], object]>([
    ['fresh', {}, [], { spendTxid: undefined }],
    ['funded', {}, [deposit], {}],
    ['planned', { plan }, [deposit], {}],
    ['sending', { plan, use }, [deposit], { spendTxid: 'out', spendConfirmed: false }],
    ['sending', { use }, [spendOf('out', false), deposit], { conflict: undefined }],
    ['spent', { use }, [spendOf('out'), deposit], { spendConfirmed: true, conflict: undefined }],
    ['spent', { spent: { txid: 'gone' } }, [], { spendTxid: 'gone', spendConfirmed: undefined }],
    ['spent', { use }, [spendOf('other'), deposit], { conflict: true }],
    ['spent', {}, [spendOf('one'), spendOf('two'), deposit], { conflict: true }],
    ['sending', { use, spent: { txid: 'other' } }, [deposit], { conflict: true }],
  ])('knows a %s key: %o', (state, known, txs, expected) => {
    const { keys, next } = view({ status: keyOf(0, known), txs }, { status: keyOf(1) })
    expect(keys[0]).toMatchObject({ state })
    for (const [field, value] of Object.entries(expected))
      expect(keys[0]?.[field as keyof (typeof keys)[0]]).toBe(value)
    // Plan and use both pay key 1, which moves the next index to 2. Without them only key 0
    // counts: 0 while it is fresh, 1 after that.
    const isReserved = Boolean(known.plan ?? known.use)
    expect([keys[1]?.reserved, next.fast2]).toEqual(
      isReserved ? [true, 2] : [undefined, state === 'fresh' ? 0 : 1],
    )
  })

  test('hands out no key that a planned payment goes to', () => {
    const toOwn = { ...plan, outputs: [{ role: 'pay', script: '00201', value: '1' }] } as PqbtcPlan
    const { keys, next } = view({ status: keyOf(0, { plan: toOwn }), txs: [deposit] }, { status: keyOf(1) })
    expect([keys[1]?.reserved, next.fast2]).toEqual([true, 2])
  })

  // The explorer doesn't list the spend yet, but the plan's coin `in:0` counts as gone. The other
  // 2000 sit on a key that has signed, so they are rescue and not balance.
  test('counts only what stays behind once a key has signed', () => {
    const second = pays('more', { vault0: 2000 })
    const { balance, rescue } = view({ status: keyOf(0, { plan, use }), txs: [second, deposit] })
    expect({ balance, rescue }).toEqual({ balance: 0, rescue: 2000 })
  })

  test('offers confirmed coins of keys that never signed, the largest first', () => {
    const offered = fundedVaultCoins(
      view(
        { status: keyOf(0), txs: [pays('a', { vault0: 10 })] },
        { status: keyOf(1), txs: [pays('b', { vault1: 30 }, { confirmed: false })] },
        { status: keyOf(2), txs: [pays('c', { vault2: 20 })] },
        { status: keyOf(3, { use }), txs: [pays('d', { vault3: 40 })] },
      ),
    )
    expect(offered.map(({ key, coin }) => [key.index, coin.value])).toEqual([
      [2, 20],
      [0, 10],
    ])
  })
})

// After the name come the gap limit, the highest index handed out, the keys with history, the
// addresses asked for and the keys kept. Batches hold 8, so a gap of 20 reads 24 and keeps 20. A
// mark of 30 carries the scan through index 30, which makes 31 keys. History at 5 restarts the
// count, so a gap of 4 is full at index 9: 10 kept of 16 read.
test.each([
  ['nothing', 20, -1, [], 24, 20],
  ['nothing, in a hurry', 4, -1, [], 8, 4],
  ['a key that was handed out', 4, 30, [], 32, 31],
  ['a key with history', 4, -1, [3, 5], 16, 10],
])('with %s a level is read as far as it has to be', async (_, gapLimit, mark, used, read, kept) => {
  const asked = new Set<number>()
  const { keys, scannedAt } = await scanVaultKeys({
    network: 'testnet4',
    levels: ['fast2'],
    gapLimit,
    now: () => 7,
    highWater: async () => mark,
    status: async (level, start, count) =>
      Array.from({ length: count }, (__, at) => keyOf(start + at, { level })),
    source: {
      addressTxs: async (address) => {
        const index = Number(address.slice(5))
        asked.add(index)
        return used.includes(index as never) ? [pays('x', { [address]: 1 })] : []
      },
    },
  })
  expect([asked.size, keys.length, scannedAt]).toEqual([read, kept, 7])
})

test.each([
  ['1.5', 150_000_000n],
  ['.5', 50_000_000n],
  ['5.', 500_000_000n],
  ['0.00000001', 1n],
  ['1.123456789', undefined],
  ['123456789', undefined],
  ['-1', undefined],
  ['', undefined],
])('%j BTC are %s satoshis', (text, sats) => {
  expect(parseBtcAmount(text)).toBe(sats)
})

test('satoshis are shown as BTC', () => {
  expect([150_000_000, 1n, '0', -2500].map(formatSats)).toEqual(['1.5', '0.00000001', '0', '-0.000025'])
})

// Reaching the cap is already over it: 999.9 passes, 1000 doesn't.
test('a cap stops deposits on mainnet only', () => {
  expect(mainnetDepositCap('mainnet', 999.9, 1000)).toEqual({ capSats: 1000, over: false })
  expect(mainnetDepositCap('mainnet', 1000, 1000)).toEqual({ capSats: 1000, over: true })
  expect(mainnetDepositCap('testnet4', 1000, 1000)).toBeUndefined()
  expect(mainnetDepositCap('mainnet', 1000)).toBeUndefined()
})
