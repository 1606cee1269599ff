import { ed25519 } from '@noble/curves/ed25519.js'
import { sha512 } from '@noble/hashes/sha2.js'

import { type AlgorandFields, encodeAlgorandMsgpack } from '#core/chains/algorand/algorandMsgpack.ts'
import {
  algorandSigningMessage,
  algorandTxIdBytes,
  buildAlgorandTxn,
} from '#core/chains/algorand/algorandTransaction.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { fromLittleEndian, toLittleEndian } from '#lib/bytes/littleEndian.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToBase32 } from '#lib/encoding/base32.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { type AlgorandKey, algorandKey } from '#keyring/core/algorandKeys.ts'
import type { AlgorandKeyType } from '#keyring/core/signRequests.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'

import { checkAlgorandGroup } from './checkAlgorandGroup.ts'

const { Point } = ed25519

export const signAlgorandTransfer: Signer<'signAlgorandTransfer'> = (context, accountId, transfer, keyType) =>
  borrowAlgorandKey(context, accountId, keyType, (key) => {
    const transaction = buildAlgorandTxn({ ...transfer, sender: key.address })
    return {
      signed: signTransaction(transaction, key),
      txId: bytesToBase32(algorandTxIdBytes(transaction)),
    }
  })

export const signAlgorandGroup: Signer<'signAlgorandGroup'> = (
  context,
  accountId,
  transactionsB64,
  places,
  caps,
  keyType,
) =>
  borrowAlgorandKey(context, accountId, keyType, (key) =>
    checkAlgorandGroup(transactionsB64.map(base64ToBytes), places, key.address, caps).map((transaction) =>
      signTransaction(transaction, key),
    ),
  )

function borrowAlgorandKey<Result>(
  context: SignerContext,
  accountId: string,
  keyType: AlgorandKeyType = 'pera',
  work: (key: AlgorandKey) => Result,
): Promise<Result> {
  return borrowSeed(context, accountId, "Imported-key accounts can't hold Algorand", (seed, derivation) => {
    const key = algorandKey(seed, keyType, derivation)
    try {
      return work(key)
    } finally {
      wipe(key.extendedSecret, key.seed)
    }
  })
}

function signTransaction(transaction: AlgorandFields, key: AlgorandKey): string {
  const signature = signExtended(algorandSigningMessage(transaction), key)
  const signed = new Map<string, Uint8Array | AlgorandFields>([
    ['sig', signature],
    ['txn', transaction],
  ])
  return bytesToBase64(encodeAlgorandMsgpack(signed))
}

/** Ed25519 with the scalar itself, since keys of newer wallets have no seed that it could come from. */
function signExtended(message: Uint8Array, { extendedSecret, publicKey }: AlgorandKey): Uint8Array {
  const order = Point.Fn.ORDER
  const scalar = fromLittleEndian(extendedSecret.subarray(0, 32)) % order
  const digest = sha512(concatBytes(extendedSecret.subarray(32), message))
  const nonce = fromLittleEndian(digest) % order || 1n
  wipe(digest)
  const commitment = Point.BASE.multiply(nonce).toBytes()
  const challenge = fromLittleEndian(sha512(concatBytes(commitment, publicKey, message))) % order
  return concatBytes(commitment, toLittleEndian((nonce + challenge * scalar) % order, 32))
}
