/*
 * Gives addresses and signatures for two kinds of key that belong to an account: session keys, one
 * for each rotation number, and a single vault key. Each signer borrows the account's secret from
 * the context and derives what it needs inside that loan. `withKey` carries the derived key from
 * derivation through use to wiping, while `agentVaultAddress` leaves that to
 * `agentVaultAddressOf`.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { bip32Key } from '#keyring/core/bip32.ts'
import { relatedKey } from '#keyring/core/relatedKey.ts'
import type { AccountSecret, Signer, SignerContext } from '#keyring/worker/context.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { agentVaultAddressOf, agentVaultKey } from './agentVaultKey.ts'
import { authorize } from './signAuthorization.ts'
import { joinSignature, signDigest } from './signDigest.ts'
import { signTransactionWith } from './signEvmTransaction.ts'

/**
 * Hardened BIP-32 numbers end at 2 ** 31 - 1, so every rotation up to this one, 2147483646, fits
 * into the path.
 */
const LAST_ROTATION = 2 ** 31 - 2

export const agentSessionAddress: Signer<'agentSessionAddress'> = (context, accountId, rotation) =>
  withKey(context, accountId, agentSessionKey(rotation), (key) => {
    // `false` asks for the uncompressed key of 65 bytes. An EVM address is hashed from its two
    // coordinates, which the compressed form does not spell out.
    return evmAddress(evmAccountId(secp256k1.getPublicKey(key, false))) as Hex
  })

export const agentSessionSignDigest: Signer<'agentSessionSignDigest'> = (
  context,
  accountId,
  rotation,
  digest,
) =>
  withKey(context, accountId, agentSessionKey(rotation), (key) => {
    // Exactly 32 bytes of hex in either case, with the prefix. A throw here still passes through
    // the `finally` in `withKey`, so the key is wiped.
    if (!/^0x[0-9a-fA-F]{64}$/.test(digest)) throw new Error('Bad digest')
    return joinSignature(signDigest(digest, key))
  })

export const agentSessionSignTransaction: Signer<'agentSessionSignTransaction'> = (
  context,
  accountId,
  rotation,
  transaction,
) => withKey(context, accountId, agentSessionKey(rotation), (key) => signTransactionWith(transaction, key))

export const agentVaultAddress: Signer<'agentVaultAddress'> = (context, accountId) =>
  context.borrow(accountId, (secret) => agentVaultAddressOf(secret) as Hex)

export const signVaultEvmTransaction: Signer<'signVaultEvmTransaction'> = (context, accountId, transaction) =>
  withKey(context, accountId, agentVaultKey, (key) => signTransactionWith(transaction, key))

export const signVaultAuthorization: Signer<'signVaultAuthorization'> = (
  context,
  accountId,
  contract,
  chainId,
  nonce,
) =>
  withKey(context, accountId, agentVaultKey, (key) =>
    authorize(contract, chainId, nonce, key, 'Refusing to delegate the vault to an unrecognised contract.'),
  )

/**
 * Only returns a function. The rotation is therefore checked inside the loan, and a bad one
 * rejects the signer's promise instead of throwing at the caller.
 */
function agentSessionKey(rotation: number) {
  return (secret: AccountSecret): Uint8Array => {
    if (!Number.isInteger(rotation) || rotation < 0 || rotation > LAST_ROTATION)
      throw new Error('Bad rotation')
    switch (secret.kind) {
      case 'hd':
        // Derivation 1 and rotation 3 give 44'/60'/9000'/1'/3'. A changed path would give other
        // addresses for the same account.
        return bip32Key(secret.seed, `44'/60'/9000'/${secret.derivation}'/${rotation}'`)
      case 'imported-evm':
        // An imported key has no seed to derive from, so the rotation goes into the label, and
        // each rotation has a label of its own.
        return relatedKey(secret.key, `zelvar-agent-session-v1/${rotation}`)
      case 'imported-solana':
        throw new UserError('This is a Solana-only account — it has no Monad session key')
    }
  }
}

/**
 * `work` must be done with the key when it returns. The result is not awaited before the wipe, so
 * asynchronous work would go on with a wiped key.
 */
function withKey<Result>(
  context: SignerContext,
  accountId: string,
  derive: (secret: AccountSecret) => Uint8Array,
  work: (key: Uint8Array) => Result,
): Promise<Result> {
  return context.borrow(accountId, (secret) => {
    const key = derive(secret)
    try {
      return work(key)
    } finally {
      wipe(key)
    }
  })
}
