/*
 * Checks the vault's rules from plan to signature, then key issue, recovery from the chain, fee
 * bumps and the way in through the key ring. Most tests start from the same request on key 2 and
 * change one thing in it. The helper signed takes the steps in the order the vault needs: plan,
 * search for a locktime, sign. Finished transactions are parsed and run through a script
 * interpreter, so they are judged by more than the vault's own word.
 */
import { describe, expect, test } from 'vitest'

import { addressToScript } from '#core/pq/bitcoin/transaction/addressToScript.ts'
import { parseTx, txidOf, vsizeOf } from '#core/pq/bitcoin/transaction/VaultTx.ts'
import type { PqbtcProvenCoin, PqbtcSpendRequest } from '#core/pq/bitcoin/vaultRecords.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { interpretScript } from '#world/coins/utxo/interpretScript.ts'

import { pqbtcFeeAddress, pqbtcLock } from './signers.ts'
import { coinFor, findLocktime, keyRef, regtestVault } from './testing/regtestVault.ts'

const FRIEND = 'bcrt1qqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqqdku202'
const KEY = keyRef(2)

const coin = coinFor(regtestVault().lock(KEY).scriptPubKey, 100_000)
/**
 * The spaces around the address are meant: the plan must show it without them. The change goes to
 * key 3, ahead of the key being spent.
 */
const part: PqbtcSpendRequest = {
  ...KEY,
  utxo: coin,
  to: ` ${FRIEND} `,
  amount: '60000',
  feeRate: 2,
  change: { level: 'fast2', index: 3 },
}
/**
 * With 'max' the whole coin goes to the recipient, less fee and anchor, so there is no change key.
 */
const all: PqbtcSpendRequest = { ...part, amount: 'max', change: null }

/**
 * The locktime is searched for the stored plan, so planning comes first, and the nonce given to
 * sign must be the one that the search used.
 */
async function signed(vault = regtestVault(), request = part) {
  await vault.plan(request)
  const locktime = await findLocktime(vault, request)
  return { vault, locktime, spend: await vault.sign(request, 1, locktime) }
}

describe('a plan', () => {
  test('pays, takes the change home and leaves an anchor', async () => {
    const vault = regtestVault()
    const plan = await vault.plan(part)
    const change = vault.lock(keyRef(3))
    // The fee rate of 2 times the planned size. The change is what is left: 100,000 - 60,000 - 240
    // for the anchor, which makes 39,760 less this fee.
    const fee = 2 * plan.vsize
    expect(plan).toMatchObject({ ...KEY, fee: String(fee), at: 1_800_000_000 })
    expect(plan.outputs).toEqual([
      { role: 'pay', address: FRIEND, script: `0014${'00'.repeat(20)}`, value: '60000' },
      {
        role: 'change',
        address: change.address,
        script: change.scriptPubKey,
        value: String(100_000 - 60_000 - fee - 240),
        change: { level: 'fast2', index: 3 },
      },
      { role: 'anchor', script: '51024e73', value: '240' },
    ])
    // Two keys from index 2 on: the plan is kept under the key it spends, and key 3, which only
    // receives the change, has none.
    expect((await vault.status('regtest', 'fast2', 2, 2)).map(({ plan: stored }) => stored)).toEqual([
      plan,
      undefined,
    ])
    // The mark is at the change key and not at the spent one, so that key 3 is not handed out as
    // new.
    expect(await vault.highWaterMark('regtest', 'fast2')).toBe(3)
  })

  test('stays when it is made again, and makes room only when it is cancelled', async () => {
    const vault = regtestVault()
    const plan = await vault.plan(part)
    // The same request gives the stored plan back. Only one that differs, here by its fee rate, is
    // turned away.
    expect(await vault.plan(part)).toEqual(plan)
    await expect(vault.plan({ ...part, feeRate: 3 })).rejects.toThrow('already planned for another')
    await vault.cancelPlan(KEY)
    const next = await vault.plan({ ...part, feeRate: 3 })
    // Another tab still shows the first.
    await vault.cancelPlan({ ...KEY, planId: plan.planId })
    // A cancel that names a planId leaves any other plan alone. Without one, as above, it drops
    // the plan that is there.
    expect((await vault.status('regtest', 'fast2', 2, 1))[0]?.plan).toEqual(next)
  })

  // A real coin, but locked to key 5, so that nothing but its owner is wrong.
  const foreign = coinFor(regtestVault().lock(keyRef(5)).scriptPubKey, 100_000)
  // Each row changes the valid request in one respect and gives a part of the expected message.
  // The limits are met closely where it matters: 293 is one below the usual dust limit of 294 for
  // such an output, and index 20 is one too far on a level where nothing was issued, since that
  // starts at -1 and reaches 20 keys on.
  test.each<[string, Partial<PqbtcSpendRequest>, string]>([
    ['on another network', { network: 'mainnet' }, 'test layouts exist on regtest only'],
    ['at no level', { level: 'quick' as 'fast' }, 'unknown vault level'],
    ['of no key', { index: -1 }, 'bad key index'],
    ['of no coin', { utxo: { ...coin, txid: '../fee' } }, 'bad vault output'],
    [
      'of a coin that is worth less',
      { utxo: { ...coin, value: '200000' } },
      'not worth what the explorer said',
    ],
    [
      'of a coin that another made',
      { utxo: { ...coin, txid: 'ee'.repeat(32) } },
      "doesn't come from the transaction",
    ],
    ["of another key's coin", { utxo: foreign }, 'that coin does not belong to this vault key'],
    ['at a fee rate of 0.5', { feeRate: 0.5 }, 'the fee rate must be between 1 and 500 sat/vB'],
    ['at no fee rate', { feeRate: NaN }, 'the fee rate must be between 1 and 500 sat/vB'],
    ['at a fee above the ceiling', { feeRate: 450 }, "the fee is above the vault's ceiling"],
    ['that the fee eats up', { feeRate: 90 }, 'this vault output is too small to pay that fee'],
    ['to another network', { to: '1BpEi6DfDAUFd7GtittLSdBeYJvcoaVggu' }, 'not a regtest address'],
    ['of no amount', { amount: '-5' }, 'Bad amount'],
    ['of dust', { amount: '293' }, 'dust'],
    ['with change that is dust', { amount: '97000' }, 'the change would be below what the network relays'],
    ['without a change key', { change: null }, 'needs a change key'],
    ['of everything with change', { amount: 'max' }, 'sending everything leaves no change'],
    ['back to the key', { change: { level: 'fast2', index: 2 } }, 'cannot return to the key being spent'],
    ['back to an earlier key', { change: { level: 'fast2', index: 1 } }, 'change goes forward'],
    ['too far ahead', { change: { level: 'fast2', index: 23 } }, 'further ahead than a restore'],
    ['too far ahead elsewhere', { change: { level: 'slow2', index: 20 } }, 'further ahead than a restore'],
    ['to the key itself', { to: regtestVault().lock(KEY).address }, 'a vault address that is already used'],
    [
      'to its own change',
      { to: regtestVault().lock(keyRef(3)).address },
      'a vault address that is already used',
    ],
  ])('%s is refused', async (_, change, refusal) => {
    // A new vault for each row, so that no earlier plan can be the reason for the refusal.
    await expect(regtestVault().plan({ ...part, ...change })).rejects.toThrow(refusal)
  })

  test("sends no change where another spend's change is on its way, and nothing to a used key", async () => {
    const { vault } = await signed()
    const key = keyRef(1)
    // A spend of key 1 that still sends its change to key 3, where the signed spend of key 2
    // already sends its own.
    const other = { ...part, ...key, utxo: coinFor(vault.lock(key).scriptPubKey, 100_000) }
    await expect(vault.plan(other)).rejects.toThrow('already waits for the change of another spend')
    await expect(vault.plan({ ...other, change: { level: 'fast2', index: 2 } })).rejects.toThrow(
      'already been used',
    )
    // Key 4 is free for the change, so the only thing left to refuse is the payment to key 2,
    // which has signed.
    const paying = { ...other, change: { level: 'fast2' as const, index: 4 }, to: vault.lock(KEY).address }
    await expect(vault.plan(paying)).rejects.toThrow('a vault address that is already used')
    // With an ordinary recipient the same request passes, which shows that the address alone was
    // the obstacle.
    await vault.plan({ ...paying, to: FRIEND })
  })

  test('that was tampered with is not signed', async () => {
    const store = memoryStore()
    const vault = regtestVault(store)
    const { keyId } = await vault.plan(part)
    const key = `pqbtc/plan/${keyId}`
    // Written past the vault, straight into the store. The outputs still fit a fee rate of 2, so
    // the plan no longer agrees with itself.
    await store.update(key, (plan) => ({ ...(plan as object), feeRate: 30 }))
    await expect(vault.job(KEY, 1)).rejects.toThrow('the stored plan fails its own policy check')
    // The wrong fee rate is still in the record, yet the refusal names the key: whose plan it is
    // gets checked before what it says.
    await store.update(key, (plan) => ({ ...(plan as object), index: 7 }))
    await expect(vault.job(KEY, 1)).rejects.toThrow('the stored plan does not belong to this key')
    await store.del(key)
    await expect(vault.sign(KEY, 1, 500_000_000)).rejects.toThrow('There is no planned spend')
  })
})

describe('a signed spend', () => {
  test.each(['fast', 'slow', 'fast2', 'slow2'] as const)(
    'of level %s is taken by the network',
    async (level) => {
      const key = keyRef(0, level)
      const vault = regtestVault()
      const { scriptPubKey } = vault.lock(key)
      const utxo = coinFor(scriptPubKey, 50_000)
      // The later spreads win: the level and index of this key and its own coin replace those of
      // the shared request.
      const { spend } = await signed(vault, { ...all, ...key, utxo })
      const tx = parseTx(hexToBytes(spend.hex))
      // Runs input 0 against the output it spends, as a node would, for each of the four script
      // layouts.
      expect(interpretScript(spend.hex, 0, { script: scriptPubKey, value: 50_000n })).toBe(true)
      // A transaction doesn't state its fee: it is what the outputs leave of the 50,000.
      expect(tx.outputs.map(({ value }) => value)).toEqual([50_000n - 240n - BigInt(spend.fee), 240n])
      // Without change the payment is output 0, so the anchor comes at 1.
      expect(spend).toMatchObject({ txid: txidOf(tx), vsize: vsizeOf(tx), anchorVout: 1 })
    },
  )

  test('comes back as it was, and keeps the key from any other', async () => {
    const { vault, locktime, spend } = await signed()
    // The same nonce and locktime bring back the stored spend. Asking twice is harmless, for
    // instance after an answer was lost.
    expect(await vault.sign(KEY, 1, locktime)).toEqual(spend)
    expect(await vault.resend(KEY)).toEqual(spend)
    const reuse = `already signed transaction ${spend.txid}; it must never sign another`
    // A proper solution of the same plan under another nonce. It would make a second transaction
    // with a one-time key, so it must fail although nothing is wrong with it.
    const other = await findLocktime(vault, KEY, 2)
    await expect(vault.sign(KEY, 2, other)).rejects.toThrow(reuse)
    await expect(vault.plan(part)).rejects.toThrow(reuse)
    await expect(vault.cancelPlan(KEY)).rejects.toThrow(reuse)
    // Null and no error for a key that has signed nothing.
    expect(await vault.resend(keyRef(9))).toBeNull()
  })

  test('needs a nonce and a locktime that solve it', async () => {
    const vault = regtestVault()
    await vault.plan(part)
    const locktime = await findLocktime(vault, KEY)
    // The locktime was found for nonce 1 and doesn't solve the search for nonce 3.
    await expect(vault.sign(KEY, 3, locktime)).rejects.toThrow('These nonces do not solve')
    await expect(vault.sign(KEY, 0, locktime)).rejects.toThrow('bad search nonce')
    await expect(vault.sign(KEY, 1, 0)).rejects.toThrow('bad locktime')
    // Bitcoin reads locktimes below 500,000,000 as block heights and the others as times, so this
    // is the last value on the wrong side.
    await expect(vault.check(KEY, 1, [499_999_999])).rejects.toThrow('bad locktime')
    // One more than 65,536, the most that a single check takes.
    const many = Array.from({ length: 65_537 }, () => locktime)
    await expect(vault.check(KEY, 1, many)).rejects.toThrow('too many candidates')
    // An empty list is a search without a hit and not a mistake.
    expect(await vault.check(KEY, 1, [])).toBeNull()
  })
})

describe('keys', () => {
  test('are handed out as far as a restore would look', async () => {
    const vault = regtestVault()
    // Nothing is issued yet, so the mark is at -1 and 19 is the furthest key allowed. It moves the
    // limit to 39, which is why 40 fails and 39 passes.
    await vault.issue(keyRef(19))
    await expect(vault.issue(keyRef(40))).rejects.toThrow('further ahead than a restore')
    await vault.issue(keyRef(39))
    // Issuing a lower key is allowed but doesn't pull the mark back.
    await vault.issue(keyRef(0))
    expect(await vault.highWaterMark('regtest', 'fast2')).toBe(39)
    await expect(vault.status('regtest', 'fast2', 0, 65)).rejects.toThrow('bad count')
  })

  test('learn from the chain what another device spent', async () => {
    // Signed with a store of its own, as on a second device with the same phrase.
    const elsewhere = await signed()
    const vault = regtestVault()
    const report = { index: 2, spendTx: elsewhere.spend.hex }
    // This vault had no spend of key 2, so it takes over the one from the chain without a
    // conflict. From then on the key counts as used here as well.
    expect(await vault.reconcile('regtest', 'fast2', [report])).toEqual({ conflicts: [] })
    expect(await vault.highWaterMark('regtest', 'fast2')).toBe(2)
    await expect(vault.plan(part)).rejects.toThrow(`already signed transaction ${elsewhere.spend.txid}`)
    // The same transaction reported for key 1, which it doesn't spend.
    await expect(vault.reconcile('regtest', 'fast2', [{ ...report, index: 1 }])).rejects.toThrow(
      'that transaction does not spend this vault key',
    )
    // Another transaction of key 2. The first one is on record by now, so the key is reported as a
    // conflict, and the call doesn't fail.
    const other = await signed(regtestVault(), all)
    expect(await vault.reconcile('regtest', 'fast2', [{ index: 2, spendTx: other.spend.hex }])).toEqual({
      conflicts: [2],
    })
  })
})

describe('a bump', () => {
  const script = (vault = regtestVault()) =>
    bytesToHex(addressToScript(vault.feeAddress('regtest'), 'regtest'))
  const coins = (...values: number[]) => values.map((value, at) => coinFor(script(), value, at + 10))
  // Signs a spend first, since a bump needs a parent. The argument replaces the coins or the fee
  // of a bump that would pass.
  const bump = async (change: { coins?: PqbtcProvenCoin[]; fee?: string } = {}) => {
    const { vault, spend } = await signed()
    return { spend, child: await vault.bump({ ...KEY, coins: coins(20_000, 9000), fee: '5000', ...change }) }
  }

  test('spends the anchor and ordinary coins into the fee address', async () => {
    const { spend, child } = await bump()
    const tx = parseTx(hexToBytes(child.hex))
    // The anchor comes first and needs no signature, hence the empty witness.
    expect(tx.inputs[0]).toMatchObject({ txid: spend.txid, vout: spend.anchorVout, witness: [] })
    // 240 from the anchor + 20,000 + 9,000 - 5,000 for the fee, all in one output.
    expect(tx.outputs.map(({ value }) => value)).toEqual([24_240n])
    expect(child).toMatchObject({ parentTxid: spend.txid, fee: '5000', vsize: vsizeOf(tx), txid: txidOf(tx) })
    const spent = [
      { script: '51024e73', value: 240n },
      { script: script(), value: 20_000n },
      { script: script(), value: 9000n },
    ]
    // The outputs are listed in the order of the inputs, since the place says which input is run.
    for (const [place, output] of spent.entries())
      expect(interpretScript(child.hex, place, output)).toBe(true)
  })

  const [one] = coins(20_000)
  // The fee of 28,947 is less than the 29,240 put in, but would leave 293, which is dust. The coin
  // of 600,000 could pay 500,001, so there only the upper bound refuses.
  test.each([
    ['no coins', { coins: [] }, 'between 1 and 20 coins'],
    ['a coin twice', { coins: [one, one] }, 'a coin is listed twice'],
    [
      'a coin worth less than said',
      { coins: [{ ...one, value: '90000' }] },
      'not worth what the explorer said',
    ],
    ['no fee', { fee: '0' }, "outside the vault's bounds"],
    ['more than there is', { fee: '28947' }, 'the coins do not cover that fee'],
    ['a fortune', { coins: coins(600_000), fee: '500001' }, "outside the vault's bounds"],
  ])('with %s is refused', async (_, change, refusal) => {
    await expect(bump(change as object)).rejects.toThrow(refusal)
  })

  test('needs a spend', async () => {
    // Nothing was signed for this key, so there is no anchor to spend.
    await expect(regtestVault().bump({ ...KEY, coins: coins(9000), fee: '500' })).rejects.toThrow(
      'nothing to speed up',
    )
  })
})

// Reaches the same account on two ways, through the key ring and by calling the signer directly,
// and expects the same lock.
test('the key ring opens the vault of accounts that have a phrase', async () => {
  const context = await testContext([{ id: 'evm', name: 'EVM', kind: 'evm', secret: '11'.repeat(32) }])
  const keyring = await fakeKeyring()
  const ref = { network: 'mainnet', level: 'fast2', index: 0 } as const
  const [alice] = context.accounts()
  const vault = keyring.pqbtc('hd:w1:0')
  expect(await vault.lock(ref)).toEqual(await pqbtcLock(context, 'hd:w1:0', ref))
  // Fees are paid from the account's ordinary Bitcoin address, not from a vault key.
  expect(await vault.feeAddress('mainnet')).toBe(alice?.bitcoinAddress)
  // -1 means that no key was handed out; 0 would mean the first one.
  expect(await vault.highWater('mainnet', 'fast2')).toBe(-1)
  expect((await vault.levels()).map(({ level }) => level)).toEqual(['fast2', 'slow2', 'fast', 'slow'])
  await expect(pqbtcFeeAddress(context, 'imp:evm', 'mainnet')).rejects.toThrow(
    'Imported-key accounts have no phrase to derive a Bitcoin vault from',
  )
})
