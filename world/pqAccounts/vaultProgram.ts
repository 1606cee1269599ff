/*
 * Models a Solana vault program whose operations need a C10 signature. The first data byte selects
 * a handler. A client creates the state with `init`, uploads the signature in chunks with
 * `writeBuffer`, and then calls `execute`, signed by the hot key, or `rotate`, signed by the root
 * key, which replaces the hot key. Both check the signature against a digest that holds the nonce,
 * raise the nonce, store the record and close the buffer.
 */
import { createHash } from 'node:crypto'

import {
  AccountRole,
  createNoopSigner,
  lamports,
  type Address,
  type EncodedAccount,
  type Instruction,
} from '@solana/kit'
import { getCreateAccountInstruction, SYSTEM_PROGRAM_ADDRESS } from '@solana-program/system'

import { plainC10Verify } from '#core/pq/c10/testing/plainC10Verify.ts'
import type { Clock } from '#world/clock.ts'
import { bytesOf, derivedAddress } from '#world/solana/addresses.ts'
import { ProgramError, type Model, type Runtime } from '#world/solana/models.ts'

const SIGNATURE_BYTES = 4008
const STATE_BYTES = 128
const MAGIC = Buffer.from('ZPQVLT01')
const MAX_USES = 65_536
/**
 * Byte offsets in the state record, after 8 bytes of magic and 32 of id. Each key is a 16-byte
 * seed and a 16-byte root; the index and the two use counters take 4 bytes each, the nonce 8.
 */
const AT = { root: 40, hot: 72, hotIndex: 104, hotUses: 108, rootUses: 112, nonce: 116 }

/** The program's own error numbers. */
export const VAULT_ERRORS = { badSignature: 1, expired: 2, spentKey: 3, wrongAccount: 4, badOperation: 5 }

/** What the program is told with an instruction. */
interface Call {
  data: Buffer
  /** The accounts in the instruction's order. */
  accounts: readonly Address[]
  runtime: Runtime
  program: Address
  now: number
  rent: (bytes: number) => bigint
}

/** Rebuilds the digest from what it is about to run and from its own records, and verifies the C10 signature for real. */
export function vaultProgram(clock: Clock, rent: (bytes: number) => bigint): Model {
  return ({ programAddress: program, data = new Uint8Array(), accounts = [] }, runtime) => {
    // Empty data becomes 255, which has no handler, so it fails like an unknown number.
    const run = [init, writeBuffer, closeBuffer, execute, rotate][data[0] ?? 255]
    if (!run) throw new ProgramError('InvalidInstructionData')
    run({
      data: Buffer.from(data.slice(1)),
      accounts: accounts.map(({ address }) => address),
      runtime,
      program,
      now: Math.floor(clock.now() / 1_000),
      rent,
    })
  }
}

/**
 * The id is a hash of the whole data, so other keys give another state and another vault address.
 * The data is copied in as it stands and must therefore follow the record's order from the root
 * key on.
 */
function init(call: Call): void {
  const { data, runtime, program } = call
  const id = createHash('sha256').update('ZELVAR-PQ-SOL-v1/vault').update(data).digest()
  const state = derivedAddress(program, 'state', id)
  expectAt(call, 1, state)
  expectAt(call, 2, derivedAddress(program, 'vault', id))
  create(call, state, STATE_BYTES)
  const record = Buffer.alloc(STATE_BYTES)
  MAGIC.copy(record)
  id.copy(record, 8)
  data.copy(record, AT.root)
  store(runtime, state, record)
}

/**
 * Data is the slot, the total length, the offset and the chunk. The chunk at offset 0 has to come
 * first, since it creates the account; the others may follow in any order.
 */
function writeBuffer(call: Call): void {
  const { data, runtime } = call
  const buffer = bufferOf(call, data.readUInt8(0), 1)
  const [total, offset, chunk] = [data.readUInt16LE(1), data.readUInt16LE(3), data.subarray(5)]
  if (offset === 0) create(call, buffer, total)
  const content = Buffer.from(runtime.read(buffer).data)
  // Each chunk repeats the total. With a total of 4100, a chunk of 900 bytes fits at offset 3200
  // but not at 3201.
  if (content.length !== total || offset + chunk.length > total) throw new ProgramError('InvalidArgument')
  chunk.copy(content, offset)
  store(runtime, buffer, content)
}

function closeBuffer(call: Call): void {
  release(call, bufferOf(call, call.data.readUInt8(0), 1))
}

/**
 * Data is the slot, 8 bytes of expiry, a flag and perhaps the operation. The accounts start with
 * payer, state, vault and buffer.
 */
function execute(call: Call): void {
  const { data, accounts, runtime, program } = call
  const { record, id } = openState(call)
  const vault = derivedAddress(program, 'vault', id)
  expectAt(call, 2, vault)
  const buffer = bufferOf(call, data.readUInt8(0), 3)
  const content = Buffer.from(runtime.read(buffer).data)
  // With flag 0 the operation is in the instruction itself; otherwise it follows the signature in
  // the buffer, which leaves room for longer ones.
  const wire = data.readUInt8(9) === 0 ? data.subarray(10) : content.subarray(SIGNATURE_BYTES)
  const { instructions, expanded } = readOperation(wire, accounts)
  // A hot key with 65,535 uses may sign once more; after that only `rotate`, which resets the
  // counter, helps.
  if (record.readUInt32LE(AT.hotUses) >= MAX_USES) throw new ProgramError(VAULT_ERRORS.spentKey)
  demandSignature(call, 'exec', AT.hot, { record, id, content, rest: expanded })
  count(record, AT.hotUses)
  // Before the calls, so that none of them finds the old nonce.
  store(runtime, accounts[1] as Address, record)
  // The instructions point into the copy in `content`, so they outlive the buffer.
  release(call, buffer)
  for (const instruction of instructions) runtime.call(instruction, [vault])
}

/**
 * Data is the slot, 8 bytes of expiry, then the new hot key and its index.
 */
function rotate(call: Call): void {
  const { data, accounts, runtime } = call
  const { record, id } = openState(call)
  const buffer = bufferOf(call, data.readUInt8(0), 2)
  const next = data.subarray(9)
  demandSignature(call, 'rotate', AT.root, {
    record,
    id,
    content: Buffer.from(runtime.read(buffer).data),
    rest: next,
  })
  // The index goes up by exactly one: after hot key 3 only 4 is accepted.
  if (next.readUInt32LE(32) !== record.readUInt32LE(AT.hotIndex) + 1)
    throw new ProgramError('InvalidArgument')
  // Key and index lie side by side in the record, so one copy replaces both.
  next.copy(record, AT.hot)
  record.writeUInt32LE(0, AT.hotUses)
  count(record, AT.rootUses)
  store(runtime, accounts[1] as Address, record)
  release(call, buffer)
}

interface Signed {
  record: Buffer
  id: Buffer
  /** The content of the upload buffer. */
  content: Buffer
  /** What the digest ends with. */
  rest: Uint8Array
}

/**
 * `key` is the offset of the signing key in the record. The label keeps a signature for one
 * operation from passing as another, and the payer's address in the digest ties it to whoever
 * submits it.
 */
function demandSignature(call: Call, label: string, key: number, { record, id, content, rest }: Signed) {
  const { data, runtime, program, now } = call
  const expiry = data.subarray(1, 9)
  // Both are in whole seconds, and the expiry second itself still counts: an expiry of 1000 passes
  // at 1000 and fails at 1001.
  if (expiry.readBigUInt64LE() < BigInt(now)) throw new ProgramError(VAULT_ERRORS.expired)
  const digest = createHash('sha256').update(`ZELVAR-PQ-SOL-v1/${label}`).update(Uint8Array.of(1))
  const [nonce, hotIndex] = [
    record.subarray(AT.nonce, AT.nonce + 8),
    record.subarray(AT.hotIndex, AT.hotUses),
  ]
  for (const part of [bytesOf(program), bytesOf(runtime.signer(0)), id, nonce, expiry, hotIndex, rest])
    digest.update(part as Uint8Array)
  const pair = { pkSeed: record.subarray(key, key + 16), pkRoot: record.subarray(key + 16, key + 32) }
  if (!plainC10Verify(pair, digest.digest(), content.subarray(0, SIGNATURE_BYTES)))
    throw new ProgramError(VAULT_ERRORS.badSignature, 'The signature does not cover this.')
}

/** The compact operation as instructions, and with every account named whole, as the signature covers it. */
function readOperation(wire: Buffer, accounts: readonly Address[]) {
  let at = 0
  // Every read goes through here, so a truncated operation fails instead of yielding short values.
  const take = (length: number) => {
    if (at + length > wire.length) throw new ProgramError(VAULT_ERRORS.badOperation)
    return wire.subarray(at, (at += length))
  }
  const expanded: Uint8Array[] = []
  const number = () => {
    const byte = take(1)
    expanded.push(byte)
    return byte.readUInt8()
  }
  // The wire holds a one-byte index into the instruction's accounts, but the digest gets the
  // address. Reordering the accounts thus changes the digest.
  const account = () => {
    const address = accounts[take(1).readUInt8()]
    if (!address) throw new ProgramError(VAULT_ERRORS.badOperation)
    expanded.push(bytesOf(address) as Uint8Array)
    return address
  }
  // Indexed by the role byte: 1 adds signer, 2 adds writable, 3 is both. Higher values count as
  // read-only.
  const ROLES = [
    AccountRole.READONLY,
    AccountRole.READONLY_SIGNER,
    AccountRole.WRITABLE,
    AccountRole.WRITABLE_SIGNER,
  ]
  // The order of evaluation is the wire format. Bytes 1, 4, 1, 2, 2, 3, 0 and three more mean one
  // instruction to the program at account 4, with account 2 writable and three bytes of data.
  const instructions = Array.from({ length: number() }, (): Instruction => {
    const programAddress = account()
    const metas = Array.from({ length: number() }, () => ({
      address: account(),
      role: ROLES[number()] ?? AccountRole.READONLY,
    }))
    const length = take(2)
    const data = take(length.readUInt16LE())
    expanded.push(length, data)
    return { programAddress, accounts: metas, data }
  })
  // Left-over bytes are not in `expanded`, so the signature would not cover them.
  if (instructions.length === 0 || at < wire.length) throw new ProgramError(VAULT_ERRORS.badOperation)
  return { instructions, expanded: Buffer.concat(expanded) }
}

/**
 * The record is a copy, so changes last only after `store`; `id` is a view into it.
 */
function openState(call: Call): { record: Buffer; id: Buffer } {
  const { runtime, program, accounts } = call
  const account = runtime.read(accounts[1] as Address)
  const record = Buffer.from(account.data)
  if (account.programAddress !== program || !record.subarray(0, 8).equals(MAGIC))
    throw new ProgramError(VAULT_ERRORS.wrongAccount)
  return { record, id: record.subarray(8, 40) }
}

/**
 * Raising the nonce with the use counter makes an earlier signature miss the new digest.
 */
function count(record: Buffer, uses: number): void {
  record.writeUInt32LE(record.readUInt32LE(uses) + 1, uses)
  record.writeBigUInt64LE(record.readBigUInt64LE(AT.nonce) + 1n, AT.nonce)
}

/** The payer's upload buffer of a slot, which has to stand at this place of the instruction. */
function bufferOf(call: Call, slot: number, place: number): Address {
  if (slot > 7) throw new ProgramError('InvalidArgument')
  // The payer is part of the address, so the same slot of two payers is two buffers.
  const buffer = derivedAddress(call.program, 'buf', bytesOf(call.runtime.signer(0)), Uint8Array.of(slot))
  expectAt(call, place, buffer)
  return buffer
}

function expectAt({ accounts }: Call, place: number, address: Address): void {
  if (accounts[place] !== address) throw new ProgramError(VAULT_ERRORS.wrongAccount)
}

/**
 * The no-op signers only mark who must sign: the payer has signed the transaction, and the program
 * signs for the derived address through the second argument of `call`.
 */
function create({ runtime, program, rent }: Call, address: Address, bytes: number): void {
  const creation = getCreateAccountInstruction({
    payer: createNoopSigner(runtime.signer(0)),
    newAccount: createNoopSigner(address),
    lamports: lamports(rent(bytes)),
    space: bytes,
    programAddress: program,
  })
  runtime.call(creation, [address])
}

function store(runtime: Runtime, address: Address, data: Buffer): void {
  runtime.write({ ...runtime.read(address), data: new Uint8Array(data) })
}

/**
 * Moves the buffer's whole balance to the payer and hands the account back to the system program,
 * so that the slot can be created anew.
 */
function release({ runtime, program }: Call, buffer: Address): void {
  const account = runtime.read(buffer)
  if (account.programAddress !== program) throw new ProgramError('UninitializedAccount')
  const payer = runtime.read(runtime.signer(0))
  const closed: EncodedAccount = {
    ...account,
    lamports: lamports(0n),
    data: new Uint8Array(),
    programAddress: SYSTEM_PROGRAM_ADDRESS,
  }
  runtime.write(closed)
  runtime.write({ ...payer, lamports: lamports(payer.lamports + account.lamports) })
}
