/*
 * Signs NEAR transactions, key changes and website messages with the account's own two keys. A
 * transaction is parsed first, checked by the rules of the door it came through, and then both
 * doors meet in one routine that checks the signer's name, hashes the original bytes and picks the
 * key the request names. Messages skip that routine and are signed with the classic key. Keys are
 * lent only while a callback runs, so the signing inside has to be synchronous.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { BorshWriter } from '#core/chains/near/BorshWriter.ts'
import { nearKeyTag } from '#core/chains/near/nearPublicKey.ts'
import { type NearAction, parseNearTransaction } from '#core/chains/near/nearTransaction.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import type { SignedNearTransaction } from '#keyring/core/signRequests.ts'
import { signWithNearPqKey } from '#keyring/core/nearPqKey.ts'
import type { Signer } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

import { type NearOwnKeys, borrowNearOwnKeys } from './nearOwnKeys.ts'

// Whoever adds a key to a NEAR account owns it. So keys are changed through one door, which knows only the wallet's own
// two, and everything else goes through another, which knows no keys at all.

const QUANTUM_KEY_STAYS =
  'Refusing to sign: the wallet never removes its own quantum-safe key (it is what keeps the account from being locked out)'

/**
 * Everything that needs no key is checked before the seed is borrowed. Errors up to that point are
 * thrown synchronously, while later ones come through the promise.
 */
export const signNearTx: Signer<'signNearTx'> = (context, accountId, transactionB64) => {
  const request = readRequest(transactionB64)
  if (request.actions.length === 0) throw new Error('Empty NEAR transaction')
  // A list of what is allowed, checked for every action: a transfer bundled with one `addKey` is
  // refused as a whole.
  if (request.actions.some(({ kind }) => kind !== 'transfer' && kind !== 'functionCall'))
    throw new UserError("Refusing to sign: NEAR key changes go through the account's key screen only")
  return borrowNearOwnKeys(context, accountId, (own) => signNearOwn(own, request))
}

export const signNearKeyChange: Signer<'signNearKeyChange'> = (context, accountId, transactionB64) => {
  const request = readRequest(transactionB64)
  return borrowNearOwnKeys(context, accountId, (own) => {
    // NEAR applies key actions to the receiver's account, so any other receiver would mean a
    // change to someone else's keys.
    if (request.receiverId !== own.accountId)
      throw new UserError('Refusing to sign: a key change must be addressed to the account itself')
    const [change, ...more] = request.actions
    // An empty list leaves `change` undefined, so both zero and two or more actions end here.
    if (!change || more.length > 0) throw new UserError('Refusing to sign: one key change per transaction')
    assertOwnKeyChange(change, request.publicKey, own)
    return signNearOwn(own, request)
  })
}

/** Signs what a website asks its visitor to say (NEP-413), which no chain takes for a transaction. */
export const signNearMessage: Signer<'signNearMessage'> = (context, accountId, request) => {
  const nonce = base64ToBytes(request.nonceB64)
  // The nonce is written without a length, so a different size would shift the fields after it.
  if (nonce.length !== 32) throw new Error('NEP-413 nonce must be 32 bytes')
  // A transaction starts with the length of its signer's name, at most 64. This starts with 2^31 +
  // 413 = 2,147,484,061, so its bytes cannot be read as a transaction.
  const payload = new BorshWriter()
    .u32(2 ** 31 + 413)
    .text(request.message)
    .bytes(nonce)
    .text(request.recipient)
  if (request.callbackUrl === undefined) payload.u8(0)
  else payload.u8(1).text(request.callbackUrl)
  const digest = sha256(payload.done())
  return borrowNearOwnKeys(context, accountId, (own) => ({
    accountId: own.accountId,
    publicKey: `ed25519:${bytesToBase58(own.classicPublicKey)}`,
    signature: bytesToBase64(ed25519.sign(digest, own.classicKey)),
  }))
}

export const nearPqPublicKey: Signer<'nearPqPublicKey'> = (context, accountId) =>
  borrowNearOwnKeys(context, accountId, (own) => {
    const { publicKey, handle } = own.quantum()
    return {
      accountId: own.accountId,
      publicKeyB58: bytesToBase58(publicKey),
      handleB58: bytesToBase58(handle),
    }
  })

/**
 * Keeps the received bytes beside their parsed form: the checks read the fields, while hash and
 * result use the bytes, so nothing depends on encoding them again.
 */
interface NearRequest extends ReturnType<typeof parseNearTransaction> {
  bytes: Uint8Array
}

function readRequest(transactionB64: string): NearRequest {
  const bytes = base64ToBytes(transactionB64)
  return { ...parseNearTransaction(bytes), bytes }
}

function assertOwnKeyChange(change: NearAction, signingKey: Uint8Array, own: NearOwnKeys): void {
  switch (change.kind) {
    case 'addKey':
      if (!isOtherOwnKey(change.publicKey, signingKey, own))
        throw new UserError('Refusing to sign: the wallet only adds its own other key to this account')
      if (change.nonce !== 0n) throw new UserError('Refusing to sign: unexpected access-key nonce')
      return
    case 'deleteKey':
      // Comes before the check for the quantum-safe key, so that key removing itself gets this
      // message. What passes both is the classic key removed by the quantum-safe one, or a key
      // foreign to the wallet.
      if (equalBytes(change.publicKey, signingKey))
        throw new UserError('Refusing to sign: a key change is never signed by the key it removes')
      if (equalBytes(change.publicKey, own.quantum().publicKey)) throw new UserError(QUANTUM_KEY_STAYS)
      return
    case 'transfer':
    case 'functionCall':
      throw new UserError('Refusing to sign: not a key change')
  }
}

/**
 * True only if one own key signs and the other is added. With the classic key signing, place 0
 * matches and `pair[1]`, the quantum-safe key, must be the added one; with the quantum-safe key
 * signing, it is place 1 and `pair[0]`. A stranger on either side, or the same key on both, gives
 * false.
 */
function isOtherOwnKey(added: Uint8Array, signingKey: Uint8Array, own: NearOwnKeys): boolean {
  const pair = [own.classicPublicKey, own.quantum().publicKey]
  return pair.some(
    (key, place) => equalBytes(key, signingKey) && equalBytes(pair[1 - place] ?? signingKey, added),
  )
}

function signNearOwn(own: NearOwnKeys, request: NearRequest): SignedNearTransaction {
  // Both doors rely on this check, since neither compares the signer's name itself.
  if (request.signerId !== own.accountId)
    throw new UserError('Refusing to sign a NEAR transaction for another account')
  const hash = sha256(request.bytes)
  const signature = signHash(hash, request.publicKey, own)
  // A signature's tag is that of its key.
  const tag = Uint8Array.of(nearKeyTag(request.publicKey))
  // The result is the bytes as received, one tag byte and the signature: 65 bytes more for the
  // classic key. The hash of the unsigned part is the transaction's id.
  return {
    signedTxB64: bytesToBase64(concatBytes(request.bytes, tag, signature)),
    hashB58: bytesToBase58(hash),
  }
}

function signHash(hash: Uint8Array, publicKey: Uint8Array, own: NearOwnKeys): Uint8Array {
  if (equalBytes(publicKey, own.classicPublicKey)) return ed25519.sign(hash, own.classicKey)
  // The length is tested first so that an unknown 32-byte key is refused without making the
  // quantum-safe key, which is slow the first time.
  if (publicKey.length > 32 && equalBytes(publicKey, own.quantum().publicKey))
    return signWithNearPqKey(hash, own.quantum())
  throw new UserError("Refusing to sign with a key that is not this account's")
}
