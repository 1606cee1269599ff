import { secp256k1 } from '@noble/curves/secp256k1.js'

import { payToKeyHash, payToWitness } from '#core/chains/utxo/outputScript.ts'
import { encodeSized } from '#core/chains/utxo/transactionCodec.ts'
import {
  type UtxoTransaction,
  encodeUtxoTransaction,
  legacySignatureHash,
  witnessSignatureHash,
} from '#core/chains/utxo/utxoTransaction.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hash160 } from '#lib/encoding/hash160.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { SECP_BRANCHES, secpKey } from '#keyring/core/chainKeys.ts'
import type { UtxoChain } from '#keyring/core/signRequests.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer } from '#keyring/worker/context.ts'

import { assertTrueValue } from './assertTrueValue.ts'
import { checkedOutputs } from './checkedOutputs.ts'
import { unlockingItems } from './unlockingItems.ts'

interface Rules {
  version: number
  sequence: number
  /** Every signature covers all inputs and outputs; Bitcoin Cash marks its own, so that they don't count on Bitcoin. */
  hashType: number
  hash: typeof witnessSignatureHash
  /** Whether coins are locked to a witness, which then also unlocks them. */
  witness: boolean
}

const WITNESS: Rules = {
  version: 2,
  // Allows a later transaction that pays more.
  sequence: 0xfffffffd,
  hashType: 1,
  hash: witnessSignatureHash,
  witness: true,
}
const RULES: Record<UtxoChain, Rules> = {
  bitcoin: WITNESS,
  litecoin: WITNESS,
  dogecoin: { version: 1, sequence: 0xffffffff, hashType: 1, hash: legacySignatureHash, witness: false },
  bitcoincash: {
    version: 2,
    sequence: 0xffffffff,
    hashType: 0x41,
    hash: witnessSignatureHash,
    witness: false,
  },
}

/** Spends coins of the account's own address, to one recipient and back to the account. */
export const signUtxoTx: Signer<'signUtxoTx'> = (
  context,
  accountId,
  chain,
  inputs,
  outputs,
  recipientScriptHex,
) =>
  borrowSeed(context, accountId, "Imported-key accounts can't hold UTXO coins", (seed, derivation) => {
    if (!Object.hasOwn(RULES, chain)) throw new Error(`Unknown UTXO chain: ${chain}`)
    const rules = RULES[chain]
    const key = secpKey(seed, SECP_BRANCHES[chain], derivation)
    try {
      const keyHash = hash160(secp256k1.getPublicKey(key, true))
      const changeScript = rules.witness ? payToWitness(0, keyHash) : payToKeyHash(keyHash)
      const transaction: UtxoTransaction = {
        version: rules.version,
        inputs: inputs.map(({ txid, vout, value }) => ({ txid, vout, value, sequence: rules.sequence })),
        outputs: checkedOutputs(chain, { inputs, outputs, recipientScriptHex }, changeScript),
        lockTime: 0,
      }
      // A witness signs for the value of its own coin only: two attempts with other lies make one transaction that holds.
      if (!rules.witness || inputs.length > 1) inputs.forEach(assertTrueValue)
      return bytesToHex(signed(transaction, rules, key, keyHash))
    } finally {
      wipe(key)
    }
  })

function signed(
  transaction: UtxoTransaction,
  rules: Rules,
  key: Uint8Array,
  keyHash: Uint8Array,
): Uint8Array {
  const lockingScript = payToKeyHash(keyHash)
  const unlocking = transaction.inputs.map((_, place) =>
    unlockingItems(rules.hash(transaction, place, lockingScript, rules.hashType), key, rules.hashType),
  )
  if (rules.witness) return encodeUtxoTransaction(transaction, [], unlocking)
  // Their lengths serve as the operations that push them.
  const scripts = unlocking.map((items) => concatBytes(...items.map(encodeSized)))
  return encodeUtxoTransaction(transaction, scripts)
}
