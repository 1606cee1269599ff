import { keccak256, serializeTransaction, toFunctionSelector } from 'viem'

import { isStealthRegistry } from '#core/privacy/stealthRegistry.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { borrowEvmKey } from '#keyring/worker/borrowEvmKey.ts'
import type { Signer } from '#keyring/worker/context.ts'
import type { EvmTxRequest } from '#keyring/core/signRequests.ts'
import { UserError } from '#lib/UserError.ts'

import { signDigest } from './signDigest.ts'

const REVOKE_SESSION = toFunctionSelector('revokeSession(address)')

export const signEvmTransaction: Signer<'signEvmTransaction'> = (context, accountId, transaction) =>
  borrowEvmKey(context, accountId, (privateKey) => {
    const own = context.accounts().find(({ id }) => id === accountId)?.evmAddress
    if (own?.toLowerCase() === transaction.to?.toLowerCase() && !isHarmlessToItself(transaction.data))
      throw new UserError(
        "Refusing to sign: this transaction calls your account's own code, which could give somebody else control of it.",
      )
    if (isStealthRegistry(transaction.to))
      throw new Error(
        'This account never writes to the stealth registry: a dApp could re-point private payments meant for you.',
      )
    return signTransactionWith(transaction, privateKey)
  })

/**
 * A delegated account obeys whatever it calls on itself: it would enrol a stranger's passkey for good. Only ending a session
 * takes power away.
 */
function isHarmlessToItself(data: string | undefined): boolean {
  return !data || data === '0x' || (data.startsWith(REVOKE_SESSION) && data.length === 74)
}

/** Answers with the signed transaction, ready to be broadcast. */
export function signTransactionWith(transaction: EvmTxRequest, privateKey: Uint8Array): Hex {
  const signature = signDigest(keccak256(serializeTransaction(transaction)), privateKey)
  // Transactions from before typed ones carry v instead of the parity.
  return serializeTransaction(transaction, { ...signature, v: BigInt(27 + signature.yParity) })
}
