// The person approves a post once. Its parts are then signed with the wallet's own key unasked, and nothing else is.

import { sha256 } from '@noble/hashes/sha2.js'

import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { readCall } from '#core/social/contracts/readCall.ts'
import { CHUNK_MAX, PERSONA_GAS_CAP, SOCIAL_MAX_FEE_PER_GAS, WALLET_PERSONA } from '#core/social/limits.ts'
import { merkleRoot } from '#core/social/merkleRoot.ts'
import { isUpTo } from '#core/social/transactionFields.ts'
import type { WalletUploadRequest } from '#keyring/protocol/social.ts'
import type { Signer, WalletUploadApproval } from '#keyring/worker/context.ts'
import { type Hex, bytesTo0x, hexToBytes, isHex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { personaAccount } from './personaAccount.ts'
import { ASKS_FIRST, inscriptionTx } from './personaTxFields.ts'

const APPROVAL_LIFE_MS = 60 * 60_000
const NOT_ITS_PART = "An approved upload signs only that post's own parts."

const askAgain = (why: string) => new UserError(`${why} Go on once more: what is already on chain is kept.`)

/**
 * The terms are checked before the slot is touched, so a refused upload leaves an earlier approval
 * standing. An accepted one replaces it whole, with a fresh budget, hour and set of signed parts.
 */
export const signSocialWalletUpload: Signer<'signSocialWalletUpload'> = (context, accountId, upload) => {
  const terms = checkedUpload({ ...upload })
  const slot = context.walletUpload()
  return personaAccount(context, accountId, WALLET_PERSONA, (wallet) => {
    const address = wallet.address().toLowerCase()
    slot.approval = { ...terms, address, put: new Set(), expires: Date.now() + APPROVAL_LIFE_MS }
  })
}

export const socialWalletUploadTx: Signer<'socialWalletUploadTx'> = (context, accountId, request) => {
  // Refuses early, before the account is asked for. The check that counts is the one inside the
  // callback.
  if (!context.walletUpload().approval) throw new UserError(ASKS_FIRST)
  // Checked, signed and booked in one step, so that two requests at once can't spend the same budget.
  return personaAccount(context, accountId, WALLET_PERSONA, (wallet) => {
    // Read again here, because the approval may have been dropped or replaced since the first
    // look.
    const slot = context.walletUpload()
    const { approval } = slot
    // Covers a missing approval too, since undefined never equals an address. It also stops an
    // approval given by one account from serving another.
    if (approval?.address !== wallet.address().toLowerCase()) throw new UserError(ASKS_FIRST)
    if (Date.now() > approval.expires) {
      slot.approval = undefined
      throw askAgain('That upload was approved too long ago.')
    }
    const transaction = inscriptionTx({ ...request }, 36)
    const step = stepOf(transaction.data, approval)
    if (transaction.maxFeePerGas > approval.maxFeePerGas)
      throw askAgain('The network fee rose above what was approved for this post.')
    // The most this transaction's gas can cost, not what it will cost. With 4,000 wei left, 300
    // gas at 10 wei books 3,000 and leaves 1,000, and nothing is handed back later.
    const cost = transaction.gas * transaction.maxFeePerGas
    if (cost > approval.weiLeft) throw askAgain('That is more than was approved for this post.')

    const signed = wallet.sign(transaction)
    // Booked only after signing, so that a throw from any check or from the signer costs neither
    // budget nor part.
    approval.weiLeft -= cost
    // The publication closes the approval even if some parts were never signed.
    if (step === 'publish') slot.approval = undefined
    else approval.put.add(step)
    return signed
  })
}

/**
 * Without a root, whatever is approved ends. With one, only that post's approval does, so a late
 * end for an earlier upload can't cancel a newer one. It needs no account.
 */
export const endSocialWalletUpload: Signer<'endSocialWalletUpload'> = (context, root) => {
  const slot = context.walletUpload()
  if (root === undefined || root.toLowerCase() === slot.approval?.root) slot.approval = undefined
}

function checkedUpload({ root, digests, kind, ref, maxSpend, maxFeePerGas }: WalletUploadRequest) {
  if (!isHex(root, 32)) throw new UserError('An upload names its post.')
  if (!Array.isArray(digests) || digests.length < 2 || digests.length > CHUNK_MAX)
    throw new UserError('That is not a number of parts one post can have.')
  // Array.from also visits the holes of a sparse array, which then fail as undefined, where map
  // would skip them.
  const parts = Array.from(digests, (digest: unknown) => {
    if (!isHex(digest, 32)) throw new UserError('An upload names its parts.')
    return hexToBytes(digest)
  })
  // Ties the list to the post: a digest that is changed or moved gives another root.
  if (bytesTo0x(merkleRoot(parts)) !== root.toLowerCase())
    throw new UserError('Those parts are not that post.')
  if (!Number.isInteger(kind) || kind < 0 || kind > 255)
    throw new UserError('An upload names what kind of post it is.')
  if (!isHex(ref, 32)) throw new UserError('An upload names what it hangs off.')
  // One transaction for each part and one for the publication, so three parts allow four times the
  // gas cap.
  const mostGas = BigInt(parts.length + 1) * PERSONA_GAS_CAP
  // The fee is checked first, so the multiplication only runs with a fee that passed.
  if (!isUpTo(maxFeePerGas, SOCIAL_MAX_FEE_PER_GAS) || !isUpTo(maxSpend, mostGas * maxFeePerGas))
    throw new UserError('That is not a fee one post can cost.')
  // Hex is kept in lower case because stepOf and endSocialWalletUpload compare it as plain
  // strings.
  return {
    root: root.toLowerCase(),
    digests: parts.map(bytesTo0x),
    kind,
    ref: ref.toLowerCase(),
    weiLeft: maxSpend,
    maxFeePerGas,
  }
}

/** The number of the part that `data` stores, or the publication of the whole. */
function stepOf(data: Hex, approval: WalletUploadApproval): number | 'publish' {
  const call = readCall(INSCRIPTION_ABI, data)
  if (typeof call === 'string') throw new UserError(NOT_ITS_PART)
  if (call.functionName === 'publish') {
    // Must stay in the order of the arguments of "publish", as they are compared by position.
    const approved = [approval.root, approval.digests.length, approval.kind, approval.ref]
    if (call.args.some((value, at) => value !== approved[at])) throw new UserError(NOT_ITS_PART)
    return 'publish'
  }
  if (call.functionName !== 'put') throw new UserError(NOT_ITS_PART)
  const [root, index, expected, chunk] = call.args
  const digest = bytesTo0x(sha256(hexToBytes(chunk)))
  // The digest must be the one approved for this index and also the true hash of the chunk, so
  // neither can be swapped alone. An index past the end finds undefined and is refused.
  if (root !== approval.root || expected !== approval.digests[index] || expected !== digest)
    throw new UserError(NOT_ITS_PART)
  if (approval.put.has(index)) throw new UserError('That part of the post was already signed.')
  return index
}
