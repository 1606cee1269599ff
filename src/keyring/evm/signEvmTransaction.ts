import { keccak256, serializeTransaction } from 'viem'

import { isStealthRegistry } from '#core/privacy/stealthRegistry.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { borrowEvmKey } from '#keyring/worker/borrowEvmKey.ts'
import type { Signer } from '#keyring/worker/context.ts'
import type { EvmTransactionRequest } from '#keyring/core/signRequests.ts'

import { signDigest } from './signDigest.ts'

export const signEvmTransaction: Signer<'signEvmTransaction'> = (context, accountId, transaction) =>
  borrowEvmKey(context, accountId, (privateKey) => {
    if (isStealthRegistry(transaction.to))
      throw new Error(
        'This account never writes to the stealth registry: a dApp could re-point private payments meant for you.',
      )
    return signTransactionWith(transaction, privateKey)
  })

/** Answers with the signed transaction, ready to be broadcast. */
export function signTransactionWith(transaction: EvmTransactionRequest, privateKey: Uint8Array): Hex {
  const signature = signDigest(keccak256(serializeTransaction(transaction)), privateKey)
  // Transactions from before typed ones carry v instead of the parity.
  return serializeTransaction(transaction, { ...signature, v: BigInt(27 + signature.yParity) })
}
