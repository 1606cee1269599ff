/*
 * Gives out a Quantus address and signs a Quantus transfer, both with an ML-DSA-87 key pair made
 * afresh for each piece of work. A call goes through borrowSeed, which lends the seed and the
 * derivation number, then through withKeys, which turns them into keys and wipes them afterwards.
 * A transfer's fields are checked before the seed is borrowed, so a bad request never leads to a
 * key.
 */
import { ml_dsa87 } from '@noble/post-quantum/ml-dsa.js'

import { quantusAccountId } from '#core/chains/quantus/quantusAccountId.ts'
import { quantusAddress, quantusAddressToAccountId } from '#core/chains/quantus/quantusAddress.ts'
import { encodeQuantusExtrinsic, quantusSigningPayload } from '#core/chains/quantus/quantusTransfer.ts'
import { quantusKeySeed } from '#keyring/core/chainKeys.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer } from '#keyring/worker/context.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'

const NO_ACCOUNT = "Imported-key accounts can't hold Quantus"
/** The FIPS 204 context under which the network verifies a transaction. */
const CONTEXT = utf8ToBytes('QUANTUS_EXTRINSIC')

export const quantusAccountInfo: Signer<'quantusAccountInfo'> = (context, accountId) =>
  borrowSeed(context, accountId, NO_ACCOUNT, (seed, derivation) => {
    const derive = () =>
      withKeys(seed, derivation, ({ publicKey }) => quantusAddress(quantusAccountId(publicKey)))
    // An address is no secret, so there is nothing to wipe.
    return { address: context.keep(accountId, 'quantus-address', derive, () => undefined) }
  })

export const signQuantusTransfer: Signer<'signQuantusTransfer'> = (context, accountId, request) => {
  const { amountPlanck: amount, period } = request
  // Both ends are allowed, so 4 and 4096 pass while 3, 4097, 4.5 and NaN throw.
  if (!Number.isInteger(period) || period < 4 || period > 4096)
    throw new Error('Quantus transfers must be mortal')
  if (amount <= 0n) throw new UserError('Amount must be positive')
  // The later fields win over those spread from the request, so the tip is zero whatever the
  // request holds.
  const transfer = { ...request, recipient: quantusAddressToAccountId(request.recipient), amount, tip: 0n }
  return borrowSeed(context, accountId, NO_ACCOUNT, (seed, derivation) =>
    withKeys(seed, derivation, ({ publicKey, secretKey }) => {
      const signature = ml_dsa87.sign(quantusSigningPayload(transfer), secretKey, { context: CONTEXT })
      const sender = { accountId: quantusAccountId(publicKey), publicKey, signature }
      return bytesTo0x(encodeQuantusExtrinsic(transfer, sender))
    }),
  )
}

/**
 * The work must be done with the secret key when it returns: the wipe follows at once, also when
 * the work throws.
 */
function withKeys<Result>(
  seed: Uint8Array,
  derivation: number,
  work: (keys: { publicKey: Uint8Array; secretKey: Uint8Array }) => Result,
): Result {
  const keySeed = quantusKeySeed(seed, derivation)
  const keys = ml_dsa87.keygen(keySeed)
  try {
    return work(keys)
  } finally {
    wipe(keySeed, keys.secretKey)
  }
}
