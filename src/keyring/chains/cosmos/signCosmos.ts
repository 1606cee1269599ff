/*
 * Signs Cosmos payments and contract calls and returns the finished transaction as base64. Both
 * signers hand `signMessage` the fee values and a function that builds their message, since the
 * sender's address is known only once the key has been derived. `signMessage` borrows the seed,
 * derives the chain's key, builds and signs the document, and wipes the key before the result
 * leaves.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { keccak_256 } from '@noble/hashes/sha3.js'

import { cosmosAddress } from '#core/chains/cosmos/cosmosAddress.ts'
import { type CosmosChain, cosmosChain } from '#core/chains/cosmos/cosmosChains.ts'
import {
  cosmosExecute,
  cosmosSend,
  cosmosSignable,
  encodeCosmosTransaction,
} from '#core/chains/cosmos/cosmosTransaction.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { cosmosBranch, secpKey } from '#keyring/core/chainKeys.ts'
import type { CosmosFee } from '#keyring/core/signRequests.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'

/** Sends the coin in which the chain takes its fees. */
export const signCosmosTx: Signer<'signCosmosTx'> = (context, accountId, chainId, send) =>
  signMessage(context, accountId, chainId, {
    ...send,
    // The denomination comes from the chain and not from the request.
    messageFrom: (sender, { denom }) => cosmosSend(sender, send.toAddress, { denom, amount: send.amount }),
  })

export const signCosmosExecute: Signer<'signCosmosExecute'> = (context, accountId, chainId, call) => {
  const { contract, msgJson, funds, accountNumber, sequence, gasLimit, feeAmount } = call
  return signMessage(context, accountId, chainId, {
    accountNumber,
    sequence,
    gasLimit,
    feeAmount,
    messageFrom: (sender) => cosmosExecute({ sender, contract, msgJson, funds }),
  })
}

/**
 * What differs between the two signers. `messageFrom` is called once, after the public key has
 * given the sender's address.
 */
interface Signing extends CosmosFee {
  messageFrom(sender: string, chain: CosmosChain): Uint8Array
  memo?: string
}

function signMessage(
  context: SignerContext,
  accountId: string,
  chainId: string,
  signing: Signing,
): Promise<string> {
  return borrowSeed(
    context,
    accountId,
    "Imported-key accounts can't hold Cosmos assets",
    (seed, derivation) => {
      // An unknown chain throws here, before any key exists that would need wiping.
      const chain = cosmosChain(chainId)
      const key = secpKey(seed, cosmosBranch(chain), derivation)
      try {
        // `true` asks for the compressed form of 33 bytes.
        const publicKey = secp256k1.getPublicKey(key, true)
        const message = signing.messageFrom(cosmosAddress(chain, publicKey), chain)
        const signable = cosmosSignable(chain, { ...signing, publicKey, message })
        const hash = chain.curve === 'eth_secp256k1' ? keccak_256 : sha256
        // The hash is already taken, so `prehash: false` is needed: without it the library would
        // hash the hash once more and the signature would not fit the document.
        const signature = secp256k1.sign(hash(signable.signDocument), key, { prehash: false })
        return bytesToBase64(encodeCosmosTransaction(signable, signature))
      } finally {
        // Runs after a failure too. The returned text is complete by then and doesn't depend on
        // the key's bytes.
        wipe(key)
      }
    },
  )
}
