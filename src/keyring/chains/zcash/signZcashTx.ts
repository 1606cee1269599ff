import { secp256k1 } from '@noble/curves/secp256k1.js'

import { payToKeyHash } from '#core/chains/utxo/outputScript.ts'
import { encodeSized } from '#core/chains/utxo/transactionCodec.ts'
import {
  type ZcashTransaction,
  encodeZcashTransaction,
  zcashSignatureHash,
} from '#core/chains/zcash/zcashTransaction.ts'
import { zcashValidity } from '#core/chains/zcash/zcashValidity.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { checkedOutputs } from '#keyring/chains/utxo/checkedOutputs.ts'
import { unlockingItems } from '#keyring/chains/utxo/unlockingItems.ts'
import { SECP_BRANCHES, secpKey } from '#keyring/core/chainKeys.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer } from '#keyring/worker/context.ts'

/** Spends coins of the account's transparent address, to one recipient and back to the account. */
export const signZcashTx: Signer<'signZcashTx'> = (
  context,
  accountId,
  inputs,
  outputs,
  recipientScriptHex,
  chainHeight,
  nextBranchId,
) => {
  const validity = zcashValidity(chainHeight, nextBranchId)
  return borrowSeed(context, accountId, "Imported-key accounts can't hold Zcash", (seed, derivation) => {
    const key = secpKey(seed, SECP_BRANCHES.zcash, derivation)
    try {
      const lockingScript = payToKeyHash(hash160(secp256k1.getPublicKey(key, true)))
      const transaction: ZcashTransaction = {
        ...validity,
        inputs,
        lockingScript,
        outputs: checkedOutputs('zcash', { inputs, outputs, recipientScriptHex }, lockingScript),
      }
      const scripts = inputs.map((_, place) =>
        concatBytes(...unlockingItems(zcashSignatureHash(transaction, place), key, 1).map(encodeSized)),
      )
      return bytesToHex(encodeZcashTransaction(transaction, scripts))
    } finally {
      wipe(key)
    }
  })
}
