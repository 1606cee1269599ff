/*
 * Signs Tron transactions that were built elsewhere, after decoding them and holding them against
 * the request. Each of the three signers first turns its request into the hex that the decoder
 * yields and then hands signChecked a list of conditions. That function borrows the seed, derives
 * the key and the account's own address, ties the id to the bytes, runs the conditions and only
 * then signs.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { type TronContract, readTronContract } from '#core/chains/tron/readTronContract.ts'
import { trc20TransferParams, tronAddress, tronAddressToHex } from '#core/chains/tron/tronAddress.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { SECP_BRANCHES, secpKey } from '#keyring/core/chainKeys.ts'
import type { TronTransaction } from '#keyring/core/signRequests.ts'
import { signDigest } from '#keyring/evm/signDigest.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

// A node builds these transactions, so each is read back out of its bytes and compared with what the user entered or
// the quote said.

const SENDS_TRX = 1n
const CALLS_CONTRACT = 31n
const NOT_YOURS = "transaction isn't from your address."

export const signTronTransfer: Signer<'signTronTransfer'> = (context, accountId, transfer) => {
  const recipient = tronAddressToHex(transfer.toAddress)
  return signChecked(context, accountId, transfer, ({ type, owner, addr, amount }, own) => [
    [type === SENDS_TRX, 'not a TRX transfer.'],
    [owner === own, NOT_YOURS],
    [addr === recipient, "the recipient doesn't match what you entered."],
    [amount === transfer.amount, "the amount doesn't match what you entered."],
  ])
}

export const signTronTrc20Transfer: Signer<'signTronTrc20Transfer'> = (context, accountId, transfer) => {
  const token = tronAddressToHex(transfer.contract)
  // Comparing the whole call data, selector and arguments alike, leaves no room for extra bytes
  // behind the amount.
  const call = `a9059cbb${trc20TransferParams(transfer.toAddress, transfer.amount)}`
  return signChecked(context, accountId, transfer, ({ type, owner, addr, amount, data }, own) => [
    [type === CALLS_CONTRACT, 'not a token transfer.'],
    [owner === own, NOT_YOURS],
    [addr === token, "token contract doesn't match."],
    [data === call, "the recipient or amount doesn't match what you entered."],
    [amount === 0n, 'a token transfer carries no TRX.'],
  ])
}

export const signTronContractCall: Signer<'signTronContractCall'> = (context, accountId, quote) => {
  const contract = quote.contractHex.toLowerCase()
  // Lowercasing comes first, so a 0X prefix is cut off as well: 0xDEADbeef becomes deadbeef.
  const call = quote.dataHex.toLowerCase().replace(/^0x/, '')
  return signChecked(context, accountId, quote, ({ type, owner, addr, amount, data }, own) => [
    [type === CALLS_CONTRACT, 'not a contract call.'],
    [owner === own, NOT_YOURS],
    [addr === contract, "swap router doesn't match the quoted route."],
    [amount === quote.callValue, "the TRX amount doesn't match the quote."],
    [data === call, "the swap calldata doesn't match the quote."],
  ])
}

/** What must hold for a signature, each with the reason to refuse. */
type Checks = (contract: TronContract, own: string) => readonly (readonly [holds: boolean, refusal: string])[]

/** Answers with the signature over the transaction's id: r, s and which of two keys it recovers. */
function signChecked(
  context: SignerContext,
  accountId: string,
  { rawDataHex, txId }: TronTransaction,
  checks: Checks,
): Promise<string> {
  return borrowSeed(context, accountId, "Imported-key accounts can't hold Tron", (seed, derivation) => {
    const key = secpKey(seed, SECP_BRANCHES.tron, derivation)
    try {
      // Tron hashes the uncompressed public key as EVM chains do, hence the false and the detour
      // over the EVM account id.
      const own = tronAddressToHex(tronAddress(evmAccountId(secp256k1.getPublicKey(key, false))))
      // The id is hashed anew from the same bytes that are decoded below, so the signature covers
      // exactly what was checked.
      const id = sha256(hexToBytes(rawDataHex))
      if (bytesToHex(id) !== txId.toLowerCase())
        throw new UserError("Tron txID doesn't match the transaction — refusing to sign.")
      // The first failed condition gives the reason, so their order decides the message; the type
      // stands first because the other fields mean something else in another kind of contract.
      const failed = checks(readTronContract(rawDataHex), own).find(([holds]) => !holds)
      if (failed) throw new UserError(`Refusing to sign: ${failed[1]}`)
      const { r, s, yParity } = signDigest(id, key)
      // Both halves lose their 0x, and the last byte is 00 or 01: 64 + 64 + 2 makes 130 hex
      // digits.
      return `${r.slice(2)}${s.slice(2)}0${yParity}`
    } finally {
      wipe(key)
    }
  })
}
