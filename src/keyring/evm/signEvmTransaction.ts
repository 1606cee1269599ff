import { keccak256, serializeTransaction } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'
import { borrowEvmKey } from '#keyring/worker/borrowEvmKey.ts'
import type { Signer } from '#keyring/worker/context.ts'
import type { EvmTransactionRequest } from '#keyring/core/signRequests.ts'

import { signDigest } from './signDigest.ts'

/** Whoever is registered here under an address receives the private payments meant for it. */
const STEALTH_REGISTRY_ADDRESS = '0x6538E6bf4B0eBd30A8Ea093027Ac2422ce5d6538'.toLowerCase()

export const signEvmTransaction: Signer<'signEvmTransaction'> = (context, accountId, transaction) =>
  borrowEvmKey(context, accountId, (privateKey) => {
    if (transaction.to?.toLowerCase() === STEALTH_REGISTRY_ADDRESS)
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
