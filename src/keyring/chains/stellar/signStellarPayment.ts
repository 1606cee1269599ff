/*
 * Builds a Stellar payment from a request, signs its hash with the account's ed25519 key and
 * returns the envelope in base64. The sender is taken from the key itself and set after the
 * request's fields, so a request cannot name another source.
 */
import { ed25519 } from '@noble/curves/ed25519.js'

import { decodeStellarAddress } from '#core/chains/stellar/stellarAddress.ts'
import {
  encodeStellarEnvelope,
  encodeStellarPayment,
  stellarSignatureHash,
} from '#core/chains/stellar/stellarPayment.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { edKey } from '#keyring/core/chainKeys.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer } from '#keyring/worker/context.ts'

/** Writes the whole transaction itself, so nothing but a plain payment can be signed. */
export const signStellarPayment: Signer<'signStellarPayment'> = (context, accountId, payment) =>
  borrowSeed(context, accountId, "Imported-key accounts can't hold Stellar", (seed, derivation) => {
    // A bad address throws here, before there is a key to wipe.
    const destination = decodeStellarAddress(payment.destination)
    const key = edKey(seed, 'stellar', derivation)
    try {
      const account = ed25519.getPublicKey(key)
      const transaction = encodeStellarPayment({ ...payment, account, destination })
      // The network goes into the hash, so a signature for one network does not hold on the other.
      const signature = ed25519.sign(stellarSignatureHash(transaction, payment.network), key)
      return bytesToBase64(encodeStellarEnvelope(transaction, account, signature))
    } finally {
      wipe(key)
    }
  })
