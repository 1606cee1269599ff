// The mail key signs without asking the person, so it can do little: call two contracts on Monad, without value.

import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { MAIL_CHAIN_ID, isMailContract } from '#core/mail/mailContract.ts'
import { isStealthRegistry } from '#core/privacy/stealthRegistry.ts'
import type { EvmTxRequest } from '#keyring/core/signRequests.ts'
import { signTransactionWith } from '#keyring/evm/signEvmTransaction.ts'
import type { AccountSecret, Signer } from '#keyring/worker/context.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { assertOwnStealthPublication } from './assertOwnStealthPublication.ts'
import { exactMailCall, isCallOf } from './mailCalls.ts'
import { deriveMailKey, mailAddressOf } from './mailSecrets.ts'

const OTHER_DESTINATION = 'The mail key only signs transactions to ZelvarMail.'
const HANDLE_CALLS = ['claim', 'release'] as const

export const mailAddress: Signer<'mailAddress'> = (context, accountId, rotation) =>
  context.borrow(accountId, (secret) => evmAddress(mailAddressOf(secret, rotation)))

export const mailSignTx: Signer<'mailSignTx'> = async (context, accountId, rotation, transaction) => {
  const toRegistry = isStealthRegistry(transaction.to)
  if (!toRegistry && !isMailContract(transaction.to)) throw new UserError(OTHER_DESTINATION)
  const data = checkedCallData(transaction)
  if (!toRegistry && isCallOf(HANDLE_CALLS, data))
    throw new UserError('Claiming or releasing a handle needs your approval.')
  const address = await mailAddress(context, accountId, rotation)
  await assertOwnStealthPublication(context, accountId, address, toRegistry, data)
  return context.borrow(accountId, (secret) => signWithMailKey(secret, rotation, transaction))
}

export const signMailHandleTx: Signer<'signMailHandleTx'> = (context, accountId, rotation, transaction) => {
  if (!isMailContract(transaction.to)) throw new UserError(OTHER_DESTINATION)
  const data = checkedCallData(transaction)
  if (!isCallOf(HANDLE_CALLS, data) || !exactMailCall(data))
    throw new UserError('Only a handle claim or release.')
  return context.borrow(accountId, (secret) => signWithMailKey(secret, rotation, transaction))
}

function checkedCallData({ value, chainId, data }: EvmTxRequest): Hex {
  if (value !== undefined && value !== 0n) throw new UserError('The mail key never sends value.')
  if (chainId !== MAIL_CHAIN_ID) throw new UserError('The mail key signs on Monad only.')
  // Half a byte would be padded when it is serialised, and become another call than the one that was checked.
  if (!isHex(data) || data === '0x') throw new UserError('The mail key only signs contract calls.')
  return data
}

function signWithMailKey(secret: AccountSecret, rotation: number, transaction: EvmTxRequest): Hex {
  const key = deriveMailKey(secret, rotation)
  try {
    return signTransactionWith(transaction, key)
  } finally {
    wipe(key)
  }
}
