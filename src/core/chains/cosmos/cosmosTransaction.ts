import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { protoBytes, protoNumber } from '#core/chains/protobuf.ts'

import type { CosmosChain } from './cosmosChains.ts'

export interface CosmosCoin {
  denom: string
  /** Base units. */
  amount: bigint
}

export interface CosmosTransaction {
  /** A message behind its type, as the functions below make it. */
  message: Uint8Array
  memo?: string
  /** 33 bytes. */
  publicKey: Uint8Array
  accountNumber: bigint
  sequence: bigint
  gasLimit: bigint
  feeAmount: bigint
}

export function cosmosSend(from: string, to: string, coin: CosmosCoin): Uint8Array {
  return any(
    '/cosmos.bank.v1beta1.MsgSend',
    concatBytes(protoBytes(1, from), protoBytes(2, to), protoBytes(3, encodeCoin(coin))),
  )
}

export interface CosmosExecution {
  sender: string
  contract: string
  msgJson: string
  funds: readonly CosmosCoin[]
}

export function cosmosExecute({ sender, contract, msgJson, funds }: CosmosExecution): Uint8Array {
  return any(
    '/cosmwasm.wasm.v1.MsgExecuteContract',
    concatBytes(
      protoBytes(1, sender),
      protoBytes(2, contract),
      protoBytes(3, msgJson),
      ...funds.map((coin) => protoBytes(5, encodeCoin(coin))),
    ),
  )
}

/** The two halves of a transaction, and the document that the key signs. */
export interface CosmosSignable {
  body: Uint8Array
  authInfo: Uint8Array
  signDocument: Uint8Array
}

export function cosmosSignable(
  { curve, denom, chainId }: Pick<CosmosChain, 'curve' | 'denom' | 'chainId'>,
  transaction: CosmosTransaction,
): CosmosSignable {
  const { message, memo, publicKey, accountNumber, sequence, gasLimit, feeAmount } = transaction
  const body = concatBytes(protoBytes(1, message), memo ? protoBytes(2, memo) : new Uint8Array())
  const signer = concatBytes(
    protoBytes(1, any(KEY_TYPES[curve], protoBytes(1, publicKey))),
    protoBytes(2, SIGN_DIRECTLY),
    protoNumber(3, sequence),
  )
  const fee = concatBytes(protoBytes(1, encodeCoin({ denom, amount: feeAmount })), protoNumber(2, gasLimit))
  const authInfo = concatBytes(protoBytes(1, signer), protoBytes(2, fee))
  const signDocument = concatBytes(
    protoBytes(1, body),
    protoBytes(2, authInfo),
    protoBytes(3, chainId),
    // Nodes write the document anew to check the signature, and they leave out a zero.
    accountNumber === 0n ? new Uint8Array() : protoNumber(4, accountNumber),
  )
  return { body, authInfo, signDocument }
}

export function encodeCosmosTransaction(
  { body, authInfo }: Pick<CosmosSignable, 'body' | 'authInfo'>,
  signature: Uint8Array,
): Uint8Array {
  return concatBytes(protoBytes(1, body), protoBytes(2, authInfo), protoBytes(3, signature))
}

/** The same transaction with an empty signature. Nodes can still simulate it, and nobody can submit it. */
export function withoutSignature(transaction: Uint8Array): Uint8Array {
  const rest = transaction.subarray(0, -SIGNATURE_FIELD_BYTES)
  return concatBytes(rest, protoBytes(3, new Uint8Array()))
}

/** Tag, length and 64 bytes, at the end. */
const SIGNATURE_FIELD_BYTES = 66

const KEY_TYPES: Record<CosmosChain['curve'], string> = {
  secp256k1: '/cosmos.crypto.secp256k1.PubKey',
  eth_secp256k1: '/injective.crypto.v1beta1.ethsecp256k1.PubKey',
}
const SIGN_DIRECTLY = protoBytes(1, protoNumber(1, 1))

function encodeCoin({ denom, amount }: CosmosCoin): Uint8Array {
  if (amount < 0n) throw new RangeError('An amount of coins is not negative.')
  return concatBytes(protoBytes(1, denom), protoBytes(2, String(amount)))
}

function any(type: string, value: Uint8Array): Uint8Array {
  return concatBytes(protoBytes(1, type), protoBytes(2, value))
}
