import { concatHex, keccak256, pad, zeroHash } from 'viem'

import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { liveCheck } from './liveCheck.ts'
import { t } from './texts.ts'

/** The ref of an ordinary post, which hangs off nothing. */
export const ZERO_REF = zeroHash

/** Whether the contract stands on Monad. Throws when no node answers. */
export const inscriptionsLive = liveCheck(INSCRIPTION_ADDRESS)

export function inscriptionContract(): { address: Hex; abi: typeof INSCRIPTION_ABI } {
  if (!INSCRIPTION_ADDRESS) throw new UserError(t('notLive'))
  return { address: INSCRIPTION_ADDRESS, abi: INSCRIPTION_ABI }
}

/** The same author has one post for the same bytes. */
export function postIdOf(author: Hex, root: Hex): Hex {
  return keccak256(concatHex([pad(author.toLowerCase() as Hex), root]))
}
