/*
 * Signs typed data by which an account acts on itself, with the account's own EVM key. The JSON is
 * parsed first, then its domain and primary type must match the table, then its contract must be
 * the signing account, and only then is it hashed and signed.
 */
import { hashTypedData } from 'viem'

import { borrowEvmKey } from '#keyring/worker/borrowEvmKey.ts'
import type { Signer } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

import { domainKey, parseTypedData, verifyingContract } from '#keyring/core/accountControl.ts'
import { joinSignature, signDigest } from './signDigest.ts'

/** What the wallet's own flows sign for the account itself: the domain's key and the one primary type allowed. */
const ACCOUNT_OPERATION_DOMAINS: ReadonlyMap<string, string> = new Map([
  ['eip7702statelessdelegator', 'PackedUserOperation'],
  ['zelvarpasskeyaccount', 'Enrol'],
])

export const signAccountOperation: Signer<'signAccountOperation'> = (context, accountId, typedDataJson) =>
  borrowEvmKey(context, accountId, (privateKey) => {
    const data = parseTypedData(typedDataJson)
    // The primary type is compared exactly: "Enrol" passes and "enrol" does not. An unlisted
    // domain yields undefined, which equals no type's name.
    if (ACCOUNT_OPERATION_DOMAINS.get(domainKey(data)) !== data.primaryType)
      throw new UserError('Refusing to sign: not an operation ZELVAR signs for its own account.')
    const account = context.accounts().find(({ id }) => id === accountId)
    // Both sides are in lower case, as the account's address may carry checksum capitals.
    if (verifyingContract(data) !== account?.evmAddress.toLowerCase())
      throw new UserError('Refusing to sign: the operation is not bound to this account.')
    return joinSignature(signDigest(hashTypedData(data), privateKey))
  })
