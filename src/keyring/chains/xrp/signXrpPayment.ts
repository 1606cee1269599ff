import { secp256k1 } from '@noble/curves/secp256k1.js'
import { sha512 } from '@noble/hashes/sha2.js'

import { decodeXrpAddress } from '#core/chains/xrp/xrpAddress.ts'
import { encodeXrpPayment } from '#core/chains/xrp/xrpPayment.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { SECP_BRANCHES, secpKey } from '#keyring/core/chainKeys.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer } from '#keyring/worker/context.ts'

/** Writes the whole transaction itself, so nothing but a plain payment can be signed. */
export const signXrpPayment: Signer<'signXrpPayment'> = (context, accountId, payment) =>
  borrowSeed(context, accountId, "Imported-key accounts can't hold XRP", (seed, derivation) => {
    const destination = decodeXrpAddress(payment.destination)
    const key = secpKey(seed, SECP_BRANCHES.xrp, derivation)
    try {
      const signingPublicKey = secp256k1.getPublicKey(key, true)
      const fields = { ...payment, signingPublicKey, account: hash160(signingPublicKey), destination }
      const message = concatBytes(utf8ToBytes('STX\0'), encodeXrpPayment(fields))
      const digest = sha512(message).subarray(0, 32)
      const signature = secp256k1.sign(digest, key, { prehash: false, format: 'der' })
      return bytesToHex(encodeXrpPayment(fields, signature)).toUpperCase()
    } finally {
      wipe(key)
    }
  })
