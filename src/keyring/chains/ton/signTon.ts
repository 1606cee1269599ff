/*
 * Signs TON wallet messages whose body is either a comment or a cell decoded from the request.
 * Both signers only prepare that body and hand it to signMessage, which encodes the payload, signs
 * its hash with the account's key and returns the finished message as a base64 bag of cells.
 */
import { ed25519 } from '@noble/curves/ed25519.js'

import { decodeBagOfCells, encodeBagOfCells } from '#core/chains/ton/bagOfCells.ts'
import type { Cell } from '#core/chains/ton/cell.ts'
import { decodeTonAddress } from '#core/chains/ton/tonAddress.ts'
import { commentCell, encodeTonMessage, encodeTonPayload } from '#core/chains/ton/tonTransfer.ts'
import { tonWalletAccountId } from '#core/chains/ton/walletAccountId.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { edKey } from '#keyring/core/chainKeys.ts'
import type { TonMessageBase } from '#keyring/core/signRequests.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'

// The worker writes the whole message itself, so it carries exactly one payment, to whom the request names.

export const signTonTransfer: Signer<'signTonTransfer'> = (context, accountId, transfer) =>
  signMessage(context, accountId, transfer, commentCell(transfer.comment))

/** For calls of an exchange, whose service wrote the body. */
export const signTonMessage: Signer<'signTonMessage'> = (context, accountId, message) =>
  signMessage(context, accountId, message, decodeBagOfCells(base64ToBytes(message.bodyBocB64)))

function signMessage(
  context: SignerContext,
  accountId: string,
  request: TonMessageBase,
  body: Cell,
): Promise<string> {
  return borrowSeed(context, accountId, "Imported-key accounts can't hold TON", (seed, derivation) => {
    // Destination and body come after the spread, so they win over fields of the same name. A bad
    // address throws here, before a key is derived.
    const payload = encodeTonPayload({ ...request, destination: decodeTonAddress(request.toAddress), body })
    const key = edKey(seed, 'ton', derivation)
    try {
      const publicKey = ed25519.getPublicKey(key)
      // The wallet's account id comes from the key and not from the request. A seqno of 0 marks
      // the wallet's first message; with 1 or more isFirst is false.
      const wallet = { publicKey, accountId: tonWalletAccountId(publicKey), isFirst: request.seqno === 0 }
      return bytesToBase64(
        encodeBagOfCells(encodeTonMessage(payload, ed25519.sign(payload.hash, key), wallet)),
      )
    } finally {
      wipe(key)
    }
  })
}
