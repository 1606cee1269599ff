/*
 * Checks the byte formats of the vault code against values written out by hand: both forms of an
 * operation, the data and accounts of the instructions, and the stored record. The keys, the
 * addresses derived from them and the small `wire` operation are shared by the tests. The compile
 * tests build their input with `call` and then compare the result with the output of
 * `expandVaultOp`.
 */
import { expect, test } from 'vitest'

import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import type { SolanaAccountMeta, SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import { solanaAddressBytes } from '#core/chains/solana/solanaAddress.ts'
import { SYSTEM_PROGRAM_ID, TOKEN_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { pqVaultBufferPda, pqVaultId, pqVaultPda, pqVaultStatePda } from './vaultAddresses.ts'
import {
  pqVaultCloseBufferIx,
  pqVaultExecIx,
  pqVaultInitIx,
  pqVaultRotateIx,
  pqVaultWriteBufferIx,
} from './vaultInstructions.ts'
import { compileVaultOp } from './compileVaultOp.ts'
import { decodeVaultOpWire, expandVaultOp, readExpandedVaultOp } from './vaultOperation.ts'
import { parseVaultState } from './vaultState.ts'

const PAYER = 'Vote111111111111111111111111111111111111111'
/**
 * Keys of one repeated byte are easy to spot in the expected hex: 01 for the root key, 02 for the
 * everyday key.
 */
const [root, hot] = [new Uint8Array(32).fill(1), new Uint8Array(32).fill(2)]
const vaultId = pqVaultId(root, hot)
/**
 * The buffer's address depends on payer and slot, so the instructions below that expect it use
 * slot 3 as well.
 */
const [vault, state, buffer] = [
  pqVaultPda(vaultId).address,
  pqVaultStatePda(vaultId).address,
  pqVaultBufferPda(PAYER, 3).address,
]

/** Two instructions: program 2 with account 1, signer and writable, and data 7 8; program 0 without anything. */
const wire = Uint8Array.of(2, 2, 1, 1, 3, 2, 0, 7, 8, 0, 0, 0, 0)

test('a compact operation and its expanded form say the same', () => {
  // Places 0, 1 and 2 of `wire`. The vault is at 1, where the first instruction points with flags
  // 3, signer (1) plus writable (2).
  const list = [SYSTEM_PROGRAM_ID, vault, TOKEN_PROGRAM_ID]
  const expanded = expandVaultOp(wire, list)
  expect(expanded).toEqual(
    concatBytes(
      Uint8Array.of(2),
      solanaAddressBytes(TOKEN_PROGRAM_ID),
      Uint8Array.of(1),
      solanaAddressBytes(vault),
      Uint8Array.of(3, 2, 0, 7, 8),
      solanaAddressBytes(SYSTEM_PROGRAM_ID),
      Uint8Array.of(0, 0, 0),
    ),
  )
  // Replacing places by addresses in the decoded compact form must give what reading the expanded
  // form gives, so the two readers are checked against each other.
  const named = decodeVaultOpWire(wire, 3).map(({ program, accounts, data }) => ({
    program: list[program],
    accounts: accounts.map((one) => ({ ...one, account: list[one.account] })),
    data,
  }))
  expect(readExpandedVaultOp(expanded)).toEqual(named)
})

test('an operation that points beyond its accounts, or ends early, is none', () => {
  // With two accounts the places are 0 and 1, so the first instruction's program, at place 2, is
  // already out of range.
  expect(() => decodeVaultOpWire(wire, 2)).toThrow('bad op')
  // Cuts the operation at every length from 0 to 12 of its 13 bytes. Whichever field is hit, the
  // reader's own error arrives wrapped as "bad op".
  for (let length = 0; length < wire.length; length++)
    expect(() => decodeVaultOpWire(wire.subarray(0, length), 3)).toThrow('bad op')
})

test('keys of a vault have 32 bytes', () => {
  expect(() => pqVaultId(root.subarray(1), hot)).toThrow('vault keys are 32 bytes')
})

// Numbers are little-endian in the hex: 4008 is 0x0fa8 and reads a80f, 258 is 0x0102 and reads
// 0201. In the account strings, s means signer and w writable; an account with neither keeps the
// space after its address.
test.each([
  [
    'init',
    pqVaultInitIx(PAYER, root, hot),
    `00${'01'.repeat(32)}${'02'.repeat(32)}`,
    [`${PAYER} sw`, `${state} w`, `${vault} `, `${SYSTEM_PROGRAM_ID} `],
  ],
  [
    'first chunk',
    pqVaultWriteBufferIx(PAYER, { slot: 3, totalLength: 4008, offset: 0, chunk: Uint8Array.of(9) }),
    '0103a80f000009',
    [`${PAYER} sw`, `${buffer} w`, `${SYSTEM_PROGRAM_ID} `],
  ],
  [
    'later chunk',
    pqVaultWriteBufferIx(PAYER, { slot: 3, totalLength: 4008, offset: 258, chunk: Uint8Array.of(9) }),
    '0103a80f020109',
    [`${PAYER} sw`, `${buffer} w`],
  ],
  ['close', pqVaultCloseBufferIx(PAYER, 3), '0203', [`${PAYER} sw`, `${buffer} w`]],
  ['execute inline', pqVaultExecIx([], 3, 256, Uint8Array.of(5)), '030300010000000000000005', []],
  ['execute from the buffer', pqVaultExecIx([], 3, 256), '0303000100000000000001', []],
  [
    'rotate',
    pqVaultRotateIx({ payer: PAYER, vaultId, slot: 3, validUntil: 256, newHot: hot, newIndex: 4 }),
    `04030001000000000000${'02'.repeat(32)}04000000`,
    [`${PAYER} sw`, `${state} w`, `${buffer} w`],
  ],
])('the instruction %s', (_, { programId, keys, data }, hex, accounts) => {
  expect(programId).toBe(PQ_VAULT_PROGRAM_ID)
  expect(bytesToHex(data)).toBe(hex)
  expect(
    keys.map(
      ({ pubkey, isSigner, isWritable }) => `${pubkey} ${isSigner ? 's' : ''}${isWritable ? 'w' : ''}`,
    ),
  ).toEqual(accounts)
})

const places = { payer: PAYER, state, vault, buffer }
const own = { pubkey: vault, isSigner: true, isWritable: true }
const [first, second] = [PAYER, TOKEN_PROGRAM_ID].map((pubkey) => ({
  pubkey,
  isSigner: false,
  isWritable: pubkey === PAYER,
})) as [SolanaAccountMeta, SolanaAccountMeta]
/**
 * `bytes` sets the length of the data, so that a test can go past the limit without caring about
 * the content.
 */
const call = (keys: readonly SolanaAccountMeta[], bytes = 1): SolanaInstruction => ({
  programId: SYSTEM_PROGRAM_ID,
  keys,
  data: new Uint8Array(bytes).fill(7),
})

// The token program comes up three times: as a read-only account, as a writable account and as a
// program. It still gets one entry, which ends up writable.
test('ordinary instructions become an operation: each account once, and writable if any of them writes it', () => {
  const {
    accounts,
    wire: compact,
    expanded,
  } = compileVaultOp(places, [
    call([own, second]),
    { ...call([{ ...second, isWritable: true }]), programId: TOKEN_PROGRAM_ID },
  ])
  expect(accounts.map(({ pubkey, isSigner, isWritable }) => [pubkey, isSigner, isWritable])).toEqual([
    [PAYER, true, true],
    [state, false, true],
    [vault, false, true],
    [buffer, false, true],
    [SYSTEM_PROGRAM_ID, false, false],
    [TOKEN_PROGRAM_ID, false, true],
  ])
  // Two instructions. First 04, the system program, with 02 accounts: 02 03 is the vault as
  // writable signer, 05 00 the token program read-only; then length 0100 and data 07. Next 05, the
  // token program, with 01 account, 05 02, itself as writable, and again one byte 07. The flags
  // stay those of each use, although the shared list has place 5 as writable.
  expect(bytesToHex(compact)).toBe('0204020203050001000705010502010007')
  expect(expanded).toEqual(
    expandVaultOp(
      compact,
      accounts.map(({ pubkey }) => pubkey),
    ),
  )
})

// The counts are one past their limits of 16 instructions, 64 accounts and 4096 bytes. The last
// row shows that even the payer, who signs the transaction, may not be a signer inside the
// operation.
test.each([
  [[], 'an operation runs 1 to 16 instructions'],
  [Array.from({ length: 17 }, () => call([])), 'an operation runs 1 to 16 instructions'],
  [[call(Array.from({ length: 65 }, () => second))], 'an instruction has too many accounts'],
  [[call([], 4097)], 'an instruction carries too much data'],
  [[call([{ ...first, isSigner: true }])], 'only the vault may sign inside a vault operation'],
])('no operation is made of %j: %s', (instructions, why) => {
  expect(() => compileVaultOp(places, instructions)).toThrow(why)
})

test('a vault’s record is read field by field, and nothing else passes for one', () => {
  // 8 bytes of magic, three times 32, then 4 + 4 + 4 + 8 + 4 make the required 128. The last four,
  // ffffffff, belong to no field, and the parser must pass over them.
  const record = concatBytes(
    utf8ToBytes('ZPQVLT01'),
    vaultId,
    root,
    hot,
    hexToBytes('01000000' + '02000000' + '03000000' + '0400000000000080' + 'ffffffff'),
  )
  // The nonce's top bit is set, so a signed or floating-point reading of its 64 bits would give
  // another number.
  const read = { vaultId, root, hot, hotIndex: 1, hotUses: 2, rootUses: 3, nonce: 2n ** 63n + 4n }
  expect(parseVaultState(record)).toEqual(read)
  // One byte short, one byte long, and the right length with the wrong start.
  for (const other of [record.subarray(1), new Uint8Array([...record, 0]), record.toReversed()])
    expect(() => parseVaultState(other)).toThrow('not a ZELVAR vault state account')
})
