/*
 * Runs `buildBalanceUpdate` together with the real hashing and sealing functions, without a proof
 * or a chain. `build` supplies a valid update of a fresh account with 1000n waiting in its queue,
 * and each test overrides only the options it is about. The successful cases open the resulting
 * ciphertexts and commitments again with the keys of the owner or the recipient. The table at the
 * end changes the valid options until they are refused.
 */
import { randomBytes } from '@noble/hashes/utils.js'
import { expect, test } from 'vitest'

import {
  blindV2,
  commitV2,
  openSelfCtV2,
  tagOfSecret,
} from '#core/privacy/confidential/confidentialHashes.ts'
import { CONFIDENTIAL_LABELS, deriveConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { AMOUNT_BOUND, contextV2, PENDING_KIND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { openNote, sealNote } from '#core/privacy/confidential/sealedNote.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import { type BalanceUpdateOptions, buildBalanceUpdate } from './buildBalanceUpdate.ts'

const address = (digit: string) => `0x${digit.repeat(40)}`
/**
 * A different fill byte gives a different but repeatable key pair, so a failing test fails the
 * same way each time.
 */
const keysOf = (byte: number) =>
  deriveConfidentialKeys(new Uint8Array(32).fill(byte), CONFIDENTIAL_LABELS.quillane)
const [ours, theirs] = [keysOf(1), keysOf(2)]
/**
 * A zero commitment is accepted only with a zero nonce and a zero balance, so these three belong
 * together.
 */
const FRESH = { commit: 0n, nonce: 0n, balance: 0n }
const clear = (value: bigint) => ({ kind: PENDING_KIND.CLEAR, value })
/**
 * Its value is no real commitment. That goes unnoticed while the entry has no opening, because
 * only an opening is compared with the value.
 */
const lost = { kind: PENDING_KIND.NOTE, value: 12345n }

/**
 * Overrides replace whole fields: a test that passes `entries` loses the default 1000n.
 */
const build = (options: Partial<BalanceUpdateOptions> = {}) =>
  buildBalanceUpdate({
    chainId: 143,
    wrapper: address('c'),
    account: address('a'),
    secret: ours.secret,
    state: FRESH,
    entries: [clear(1000n)],
    ...options,
  })
const payment = (amount: bigint) => ({
  to: address('b'),
  recipientTag: theirs.tag,
  amount,
  recipientKemKey: theirs.kemPublicKey,
})

test('a deposit is folded in and part of it paid out; the rest opens for its owner only', () => {
  const { update, newBalance } = build({ withdraw: { to: address('a'), amount: 250n } })
  expect(newBalance).toBe(750n)
  expect(update).toMatchObject({ take: 1, skipMask: 0, noteCiphertext: '0x', deadline: 2n ** 64n - 1n })
  // Without a send, the note commitment is still filled in: amount 0n and blinding 0n under the
  // owner's own tag.
  expect(update.noteCommit).toBe(commitV2(0n, 0n, tagOfSecret(ours.secret)))
  const context = contextV2(143, address('c'), address('a'))
  // The account starts at nonce 0n, so its new balance opens under nonce 1n: 1000n folded in less
  // 250n paid out.
  expect(openSelfCtV2(ours.secret, 1n, context, update.newSelfCt)).toBe(750n)
  expect(commitV2(750n, blindV2(ours.secret, 1n, context), ours.tag)).toBe(update.newCommit)
})

test('the recipient alone reads what was sent', () => {
  const { update } = build({ send: payment(400n) })
  const sealed = hexToBytes(update.noteCiphertext)
  expect(openNote(theirs, sealed, update.noteCommit)?.amount).toBe(400n)
  expect(openNote(ours, sealed, update.noteCommit)).toBeNull()
  expect(openNote(theirs, sealed, update.noteCommit + 1n)).toBeNull()
  // Adding 1 changes the byte even at 255, since a byte array wraps 256 to 0. The last case is one
  // byte short.
  for (const damaged of [sealed.with(0, 2), sealed.with(1600, 1 + (sealed[1600] ?? 0)), sealed.slice(1)])
    expect(openNote(theirs, damaged, update.noteCommit)).toBeNull()
})

test('a note of too much is none, however well it is sealed', () => {
  // The commitment fits the note exactly, which leaves the amount, the first one out of range, as
  // the reason to refuse.
  const commit = commitV2(AMOUNT_BOUND, 5n, theirs.tag)
  const sealed = sealNote(theirs.kemPublicKey, { amount: AMOUNT_BOUND, blinding: 5n }, commit, randomBytes)
  expect(openNote(theirs, sealed, commit)).toBeNull()
})

test('an unreadable note is passed over and adds nothing', () => {
  const { update, publicInputs, newBalance } = build({ entries: [clear(5n), lost, clear(7n)] })
  // 5n + 7n = 12n. The unreadable entry still counts in `take`, and being at position 1 it sets
  // bit 1 of the mask, which is 2.
  expect([newBalance, update.take, update.skipMask]).toEqual([12n, 3, 2])
  expect(publicInputs.pendingSkip).toEqual([false, true, false, false, false, false, false, false])
  // Three entries take three of the eight slots; the other five are filled with the empty kind.
  expect(publicInputs.pendingKind).toEqual([1n, 0n, 1n, 2n, 2n, 2n, 2n, 2n])
})

// Each row pairs the expected part of the message with the options that cause it. The payment of
// 1001n is one more than the 1000n that the account has after folding.
test.each<[string, Partial<BalanceUpdateOptions>]>([
  ["the balance does not open the account's commitment", { state: { ...FRESH, nonce: 1n } }],
  ['at most 8 pending entries per update', { entries: Array.from({ length: 9 }, () => clear(1n)) }],
  ['unknown pending entry kind', { entries: [{ kind: PENDING_KIND.EMPTY, value: 0n }] }],
  [
    "a note's opening does not match its commitment",
    { entries: [{ ...lost, opening: { amount: 1n, blinding: 2n } }] },
  ],
  ['send amount out of range', { send: payment(AMOUNT_BOUND) }],
  ['withdraw amount out of range', { withdraw: { to: address('a'), amount: 0n } }],
  ['recipient tag out of range', { send: { ...payment(1n), recipientTag: 0n } }],
  ['a note needs a recipient', { send: { ...payment(1n), to: address('0') } }],
  ['an unwrap needs a destination', { withdraw: { to: address('0'), amount: 1n } }],
  ['balance out of range', { send: payment(1001n) }],
  ['not an address: 0x12', { account: '0x12' }],
])('refuses: %s', (reason, options) => {
  expect(() => build(options)).toThrow(reason)
})
