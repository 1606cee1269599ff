import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { bytesToUtf8 } from '#lib/encoding/utf8.ts'

import { BorshWriter } from './BorshWriter.ts'
import { type NearKeyKind, nearKeyKind, nearKeyLength, nearKeyTag } from './nearPublicKey.ts'

/** Deposits are yoctoNEAR. */
export type NearAction =
  | { kind: 'transfer'; deposit: bigint }
  | { kind: 'functionCall'; methodName: string; args: Uint8Array; gas: bigint; deposit: bigint }
  | { kind: 'addKey'; publicKey: Uint8Array; nonce: bigint; permission: 'fullAccess' }
  | { kind: 'deleteKey'; publicKey: Uint8Array }

export interface NearTxDraft {
  signerId: string
  /** The key that signs. */
  publicKey: Uint8Array
  nonce: bigint
  receiverId: string
  /** 32 bytes. */
  blockHash: Uint8Array
  actions: readonly NearAction[]
}

// Accounts are neither made nor ended, and no code is deployed: such actions can't be written or read here.
const TAGS = { functionCall: 2, transfer: 3, addKey: 5, deleteKey: 6 } as const
const FULL_ACCESS = 1
const SIGNS: readonly NearKeyKind[] = ['ed25519', 'ml-dsa-65']

/** The bytes whose SHA-256 is signed. */
export function encodeNearTransaction(draft: NearTxDraft): Uint8Array<ArrayBuffer> {
  assertNearSignerKey(draft.publicKey)
  if (draft.blockHash.length !== 32) throw new Error('block hash must be 32 bytes')
  const borsh = new BorshWriter().text(draft.signerId)
  writeNearKey(borsh, draft.publicKey)
  borsh.u64(draft.nonce).text(draft.receiverId).bytes(draft.blockHash).u32(draft.actions.length)
  for (const action of draft.actions) writeAction(borsh, action)
  return borsh.done()
}

function writeAction(borsh: BorshWriter, action: NearAction): void {
  borsh.u8(TAGS[action.kind])
  switch (action.kind) {
    case 'transfer':
      borsh.u128(action.deposit)
      break
    case 'functionCall':
      borsh.text(action.methodName).vector(action.args).u64(action.gas).u128(action.deposit)
      break
    case 'addKey':
      if (action.permission !== 'fullAccess') throw new Error('the wallet only adds full-access keys')
      assertNearSignerKey(action.publicKey)
      writeNearKey(borsh, action.publicKey)
      borsh.u64(action.nonce).u8(FULL_ACCESS)
      break
    case 'deleteKey':
      writeNearKey(borsh, action.publicKey)
      break
  }
}

function assertNearSignerKey(publicKey: Uint8Array): void {
  if (!SIGNS.includes(nearKeyKind(publicKey))) throw new Error('the signer key must be ed25519 or ML-DSA-65')
}

function writeNearKey(borsh: BorshWriter, publicKey: Uint8Array): void {
  borsh.u8(nearKeyTag(publicKey)).bytes(publicKey)
}

/** Refuses whatever `encodeNearTransaction` would not write. */
export function parseNearTransaction(transaction: Uint8Array): NearTxDraft {
  const reader = new ByteReader(transaction, 'little')
  const draft = readDraft(reader)
  if (reader.left > 0) throw new Error('trailing bytes in NEAR transaction')
  return draft
}

function readDraft(reader: ByteReader): NearTxDraft {
  try {
    return {
      signerId: readText(reader),
      publicKey: readKey(reader, SIGNS),
      nonce: reader.u64(),
      receiverId: readText(reader),
      blockHash: reader.bytes(32),
      actions: readActions(reader),
    }
  } catch (error) {
    if (error instanceof RangeError) throw new Error('truncated NEAR transaction')
    throw error
  }
}

function readActions(reader: ByteReader): NearAction[] {
  const actions: NearAction[] = []
  for (let left = reader.u32(); left > 0; left--) actions.push(readAction(reader))
  return actions
}

function readAction(reader: ByteReader): NearAction {
  const tag = reader.u8()
  switch (tag) {
    case TAGS.transfer:
      return { kind: 'transfer', deposit: reader.u128() }
    case TAGS.functionCall:
      return {
        kind: 'functionCall',
        methodName: readText(reader),
        args: reader.bytes(reader.u32()),
        gas: reader.u64(),
        deposit: reader.u128(),
      }
    case TAGS.addKey: {
      const publicKey = readKey(reader, SIGNS)
      const nonce = reader.u64()
      if (reader.u8() !== FULL_ACCESS) throw new Error('unsupported access-key permission')
      return { kind: 'addKey', publicKey, nonce, permission: 'fullAccess' }
    }
    case TAGS.deleteKey:
      return { kind: 'deleteKey', publicKey: readKey(reader) }
    default:
      throw new Error(`unsupported NEAR action ${tag}`)
  }
}

function readKey(reader: ByteReader, allowed?: readonly NearKeyKind[]): Uint8Array {
  const publicKey = reader.bytes(nearKeyLength(reader.u8()))
  if (allowed && !allowed.includes(nearKeyKind(publicKey))) throw new Error('unsupported key type')
  return publicKey
}

function readText(reader: ByteReader): string {
  return bytesToUtf8(reader.bytes(reader.u32()))
}
