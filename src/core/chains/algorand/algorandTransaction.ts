import { sha512_256 } from '@noble/hashes/sha2.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { algorandAddressFromPublicKey, decodeAlgorandAddress } from './algorandAddress.ts'
import {
  type AlgorandFields,
  type AlgorandValue,
  decodeAlgorandMsgpack,
  encodeAlgorandMsgpack,
} from './algorandMsgpack.ts'

/** Base64. */
export const ALGORAND_MAINNET_GENESIS = 'wGHE2Pwdvd7S12BL5FaOP20EGYesN73ktiC1qzkkit8='

export const LEAST_FEE = 1000n
const MOST_ROUNDS = 1000n
const LONGEST_NOTE = 1024
export const LARGEST_GROUP = 16

/** The three transactions that the wallet makes itself. Amounts are microALGO, or base units of the asset. */
export interface AlgorandTxnSpec {
  kind: 'pay' | 'axfer' | 'optin'
  sender: string
  receiver: string
  amount: bigint
  /** For the two that are about an asset. */
  assetId?: bigint
  note?: Uint8Array
  fee: bigint
  firstValid: bigint
  lastValid: bigint
  genesisId: string
  /** Base64. */
  genesisHash: string
}

export function buildAlgorandTxn(spec: AlgorandTxnSpec): AlgorandFields {
  const { fee, firstValid, lastValid, amount, note } = spec
  if (fee < LEAST_FEE) throw new Error('Algorand fee is below the 0.001 ALGO minimum')
  if (lastValid <= firstValid || lastValid - firstValid > MOST_ROUNDS)
    throw new Error('Bad Algorand validity window')
  if (amount < 0n) throw new Error('Negative amount')
  const genesisHash = readGenesisHash(spec.genesisHash)
  const sender = decodeAlgorandAddress(spec.sender)
  if (note && note.length > LONGEST_NOTE) throw new Error('Note too long')
  return new Map<string, AlgorandValue>([
    ['fee', fee],
    ['fv', firstValid],
    ['lv', lastValid],
    ['gen', spec.genesisId],
    ['gh', genesisHash],
    ['snd', sender],
    ...(note?.length ? [['note', note] as const] : []),
    ...payload(spec, sender),
  ])
}

function payload(
  { kind, receiver, amount, assetId }: AlgorandTxnSpec,
  sender: Uint8Array,
): readonly (readonly [string, AlgorandValue])[] {
  if (kind === 'pay')
    return [
      ['type', 'pay'],
      ['rcv', decodeAlgorandAddress(receiver)],
      ['amt', amount],
    ]
  if (!assetId || assetId < 0n) throw new Error('Missing asset id')
  const asset = [
    ['type', 'axfer'],
    ['xaid', assetId],
  ] as const
  // An account takes an asset by sending itself none of it.
  if (kind === 'optin') return [...asset, ['arcv', sender]]
  return [...asset, ['arcv', decodeAlgorandAddress(receiver)], ['aamt', amount]]
}

function readGenesisHash(text: string): Uint8Array {
  try {
    const hash = base64ToBytes(text)
    if (hash.length === 32) return hash
  } catch {
    // Invalid base64 is refused like a wrong length.
  }
  throw new Error('Bad genesis hash')
}

export function encodeAlgorandTxn(transaction: AlgorandFields): Uint8Array {
  return encodeAlgorandMsgpack(transaction)
}

/** What is signed, and hashed for the id. */
export function algorandSigningMessage(transaction: AlgorandFields): Uint8Array {
  return concatBytes(utf8ToBytes('TX'), encodeAlgorandTxn(transaction))
}

/** 32 bytes; people know it in base32. */
export function algorandTxIdBytes(transaction: AlgorandFields): Uint8Array {
  return sha512_256(algorandSigningMessage(transaction))
}

/** Binds the transactions together: the chain takes all of them or none. */
export function assignAlgorandGroup(transactions: readonly AlgorandFields[]): AlgorandFields[] {
  const id = algorandGroupId(transactions)
  return transactions.map((transaction) => new Map([...transaction, ['grp', id]]))
}

export function algorandGroupId(transactions: readonly AlgorandFields[]): Uint8Array {
  if (transactions.length < 1 || transactions.length > LARGEST_GROUP)
    throw new Error('An Algorand group holds 1 to 16 transactions')
  const ids = transactions.map((transaction) =>
    algorandTxIdBytes(new Map([...transaction].filter(([key]) => key !== 'grp'))),
  )
  return sha512_256(concatBytes(utf8ToBytes('TG'), encodeAlgorandMsgpack(new Map([['txlist', ids]]))))
}

export interface DecodedAlgorandTxn {
  txn: AlgorandFields
  /** As it should have been written: ids and signatures are over these bytes. */
  encoded: Uint8Array
  type: string
}

/** Takes a signed transaction as well as an unsigned one. */
export function decodeAlgorandTxn(bytes: Uint8Array): DecodedAlgorandTxn {
  const value = decodeAlgorandMsgpack(bytes)
  if (!(value instanceof Map)) throw new Error('Not an Algorand transaction')
  const outer = value as AlgorandFields
  const inner = outer.get('txn')
  const txn = inner instanceof Map ? (inner as AlgorandFields) : outer
  const type = txn.get('type')
  if (typeof type !== 'string') throw new Error('Transaction has no type')
  return { txn, encoded: encodeAlgorandTxn(txn), type }
}

/** Empty where the field is missing or no public key. */
export function algorandAddressField(transaction: AlgorandFields, key: string): string {
  const value = transaction.get(key)
  return value instanceof Uint8Array && value.length === 32 ? algorandAddressFromPublicKey(value) : ''
}
