// A persona posts without asking the person, so that is all it can do unasked: its MON only ever goes to gas.

import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { callsOneOf } from '#core/social/contracts/readCall.ts'
import { WALLET_PERSONA } from '#core/social/limits.ts'
import type { Signer } from '#keyring/worker/context.ts'
import { UserError } from '#lib/UserError.ts'

import { personaAccount, signAs } from './personaAccount.ts'
import { ASKS_FIRST, ONLY_POSTS, inscriptionTx } from './personaTxFields.ts'

export const socialAddress: Signer<'socialAddress'> = (context, accountId, persona) =>
  personaAccount(context, accountId, persona, (signer) => signer.address())

/**
 * Both exported signers of posts end here, so the limit on which calls may be signed is kept in
 * one place. The caller decides beforehand which persona may arrive.
 */
const signPost: Signer<'socialSignTx'> = (context, accountId, persona, request) => {
  const transaction = inscriptionTx({ ...request }, 4)
  // What counts here is which function is called. The arguments are not matched against an
  // approval, as they are for a wallet upload.
  if (!callsOneOf(INSCRIPTION_ABI, ['put', 'publish', 'inscribe', 'retract'], transaction.data))
    throw new UserError(ONLY_POSTS)
  return signAs(context, accountId, persona, transaction)
}

/**
 * The wallet is turned away before any field is read, because its posts need the person's consent.
 */
export const socialSignTx: Signer<'socialSignTx'> = (context, accountId, persona, request) => {
  if (persona === WALLET_PERSONA) throw new UserError(ASKS_FIRST)
  return signPost(context, accountId, persona, request)
}

/**
 * The persona is fixed here rather than taken as a parameter, so this route signs for the wallet
 * alone.
 */
export const signSocialWalletPost: Signer<'signSocialWalletPost'> = (context, accountId, request) =>
  signPost(context, accountId, WALLET_PERSONA, request)
