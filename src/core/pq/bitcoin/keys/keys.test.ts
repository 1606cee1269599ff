/*
 * Checks vault keys from derivation to a finished spend. The first group works on a fixed seed and
 * path and compares addresses, refusals and window spacing. The two tests after it take a solved
 * transaction from signedSpend: one runs it through the script verifier and compares its size with
 * the estimate, the other feeds altered solutions to the witness builder.
 */
import { describe, expect, test } from 'vitest'

import { PQSB_LAYOUTS } from '#core/pq/bitcoin/layouts/layouts.ts'
import { signedSpend, SPENT_VALUE } from '#core/pq/bitcoin/testing/signedSpend.ts'
import { verifyP2wshInput } from '#core/pq/bitcoin/script/verifyP2wshInput.ts'
import { estimateSpendVsize } from '#core/pq/bitcoin/transaction/spendTemplate.ts'
import { vsizeOf } from '#core/pq/bitcoin/transaction/VaultTx.ts'

import { buildVaultWitness } from './buildVaultWitness.ts'
import { buildVaultLock } from './VaultLock.ts'
import { checkVaultSecret, deriveVaultSecret, type VaultKeyPath } from './VaultSecret.ts'

/**
 * Bytes 0 to 63, so the last byte is 63 and setting it to 0 below gives a seed that differs in
 * that byte alone.
 */
const seed = Uint8Array.from({ length: 64 }, (_, at) => at)
const path: VaultKeyPath = { network: 'mainnet', layout: PQSB_LAYOUTS.tg72, account: 0, index: 0 }
const addressOf = (change: Partial<VaultKeyPath> = {}, of = seed) =>
  buildVaultLock(deriveVaultSecret(of, { ...path, ...change })).address

describe('a key', () => {
  // Deposits lie at these addresses: whatever changes one takes people's money from them.
  test.each([
    [{}, 'bc1qkstutj4t9l5trw9paatg4nk3ye5yskndyv6rqjux947k950y5y2qk37cqg'],
    [{ network: 'testnet4' as const }, 'tb1qws2lh34l72zzev75k8lsp06p28cau0287aqjnhz8m6emhn9f6z0srlwcwx'],
    [
      { layout: PQSB_LAYOUTS.sw80, account: 3, index: 12 },
      'bc1q95kv8fvf2zh8wxc6th5wxjzfyk97pcamw5ayh48eeskua594kj5qh2tpv3',
    ],
  ])('%o has its frozen address', (change, address) => {
    expect(addressOf(change)).toBe(address)
  })

  test('depends on everything that names it', () => {
    const changes = [{ network: 'testnet4' }, { layout: PQSB_LAYOUTS.tg80 }, { account: 1 }, { index: 1 }]
    const addresses = changes.map((change) => addressOf(change as Partial<VaultKeyPath>))
    // The base address, one for the other seed and four for the changed paths make six; a smaller
    // set means that some input doesn't reach the address.
    expect(new Set([addressOf(), addressOf({}, seed.with(63, 0)), ...addresses]).size).toBe(6)
  })

  // The calls are wrapped in functions so that they throw inside `expect`. Cutting 33 of 64 bytes
  // leaves 31, one short of the minimum.
  test.each([
    [() => addressOf({}, seed.subarray(33)), 'seed too short'],
    [() => addressOf({ account: -1 }), 'account must be a non-negative integer'],
    [() => addressOf({ index: 0.5 }), 'index must be a non-negative integer'],
    [() => addressOf({ layout: PQSB_LAYOUTS.test79 }), 'test layouts are refused on mainnet'],
  ])('%# is refused: %s', (derive, refusal) => {
    expect(derive).toThrow(refusal)
  })

  test('keeps the windows of its entries apart', () => {
    const secret = deriveVaultSecret(seed, path)
    const [first = 0n, ...rest] = secret.scalars
    // The second scalar is replaced, not added, so the count stays right and the check gets as far
    // as comparing distances.
    const close = { ...secret, scalars: [first, first + 2n ** 247n, ...rest.slice(1)] }
    expect(() => checkVaultSecret(close)).toThrow('two acceptance windows overlap')
    // A scalar of 1 fails the range check, which runs before the windows are compared.
    expect(() => checkVaultSecret({ ...secret, scalars: [1n, ...rest] })).toThrow('a scalar outside')
  })
})

test('a real search at the fastest level ends in a spend that holds', () => {
  const { tx, lock, solution } = signedSpend(PQSB_LAYOUTS.tg72)
  const prevout = { value: SPENT_VALUE, script: lock.scriptPubKey }
  expect(verifyP2wshInput(tx, 0, prevout, 'standard')).toEqual({ ok: true, sigChecks: 33 })
  // The count includes the spend's own arrangement, so 1 means that the revealed entries fit in no
  // other way.
  expect(solution.arrangements).toBe(1)
  const estimate = estimateSpendVsize(
    PQSB_LAYOUTS.tg72,
    tx.outputs.map(({ script }) => script),
    lock.witnessScript.length,
  )
  // The estimate may be one vbyte too high but not too low.
  expect(estimate - vsizeOf(tx)).toBeOneOf([0, 1])
})

test('nothing is signed that the search did not find', () => {
  const { tx, lock, solution } = signedSpend(PQSB_LAYOUTS.testTg113)
  const { entries, signs } = solution
  const secret = deriveVaultSecret(new Uint8Array(64).fill(7), lock.path)
  const sign = (chosen: number[], lockTime = tx.lockTime) =>
    buildVaultWitness(secret, lock, { ...tx, lockTime }, 0, SPENT_VALUE, chosen, signs)
  // Byte equality works because the library's ECDSA nonce is deterministic and the seed of sevens
  // gives the same secret again.
  expect(sign(entries)).toEqual(tx.inputs[0]?.witness)
  // Another lock time changes the section hashes while the entries still pass the tag check, so
  // the refusal comes from a window.
  expect(() => sign(entries, tx.lockTime + 1)).toThrow('does not pass for this transaction')
  // The repeated entry is caught by solveTags before a window is looked at.
  expect(() => sign(entries.with(0, entries[1] as number))).toThrow('the tags of this solution cannot be met')
  expect(() => sign(entries.slice(1))).toThrow('one entry and one sign per position')
})
