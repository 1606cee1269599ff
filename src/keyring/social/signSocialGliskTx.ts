/*
 * Signs trades and claims on the Glisk market with a persona's key. Fields and payment are read
 * first, then the wallet's own address is looked up, because payouts in ZELVAR are compared with
 * it. The call data must name a listed function, decode exactly and keep to the limits for value,
 * price and receiver. Each check throws its own message, and signing comes last, with the same
 * data that was inspected.
 */
import type { DecodeFunctionDataReturnType } from 'viem'

import { GLISK_MARKET_ADDRESS } from '#config/deployment/social.ts'
import { GLISK_ABI } from '#core/social/contracts/gliskAbi.ts'
import { callsOneOf, readCall } from '#core/social/contracts/readCall.ts'
import {
  GLISK_CAP_MAX,
  GLISK_CAP_MIN,
  GLISK_GAS_CAP,
  GLISK_IGNITE_VALUE,
  GLISK_MAX_VALUE,
  GLISK_PRESET_COUNT,
  WALLET_PERSONA,
} from '#core/social/limits.ts'
import { callDataOf, isSameAddress, isUpTo } from '#core/social/transactionFields.ts'
import type { Signer } from '#keyring/worker/context.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { signAs } from './personaAccount.ts'
import { paymentOf, personaTxFields } from './personaTxFields.ts'
import { socialAddress } from './postSigners.ts'

type GliskCall = DecodeFunctionDataReturnType<typeof GLISK_ABI>

const ONLY_GLISK = 'A persona key only signs ZELVAR Glisk calls here.'
const NO_FLOOR = 'A sell names the least it will take.'
const OWN_WALLET = 'ZELVAR from the market is paid to your own wallet only.'
const CALLS = ['ignite', 'buy', 'sell', 'sellForZelvar', 'claim'] as const

export const signSocialGliskTx: Signer<'signSocialGliskTx'> = async (
  context,
  accountId,
  persona,
  request,
) => {
  const fields = personaTxFields({ ...request }, GLISK_GAS_CAP)
  const value = paymentOf({ ...request })
  // The address comes from the key ring and not from the request, so a request can't name its own
  // "own wallet".
  const wallet = await socialAddress(context, accountId, WALLET_PERSONA)
  const data = inspectGliskCall(fields.to, request.data, value, wallet)
  return signAs(context, accountId, persona, { ...fields, data, value })
}

function inspectGliskCall(to: Hex, unchecked: unknown, value: bigint, wallet: Hex): Hex {
  const data = callDataOf(unchecked)
  // This settles the contract and the function, so that the two refusals from readCall below can
  // speak of a Glisk call that is merely malformed.
  if (!data || !isSameAddress(to, GLISK_MARKET_ADDRESS) || !callsOneOf(GLISK_ABI, CALLS, data))
    throw new UserError(ONLY_GLISK)
  const call = readCall(GLISK_ABI, data)
  if (call === 'unreadable') throw new UserError('That Glisk call could not be read.')
  if (call === 'inexact') throw new UserError('That Glisk call carries more than its own arguments.')
  // From here on, "sell", "sellForZelvar" and "claim" are known to carry zero, which is why
  // faultOfTerms looks at the value for igniting and buying only.
  if (value > 0n && call.functionName !== 'ignite' && call.functionName !== 'buy')
    throw new UserError('Only igniting and buying carry MON.')
  if (value > GLISK_MAX_VALUE) throw new UserError('That is more MON than one Glisk transaction may carry.')
  const fault = faultOfTerms(call, value, wallet)
  if (fault) throw new UserError(fault)
  return data
}

/** A trade without a limit on its price would be anybody's to take. */
function faultOfTerms({ functionName, args }: GliskCall, value: bigint, wallet: Hex): string | undefined {
  switch (functionName) {
    case 'ignite': {
      const [, cap, preset] = args
      if (value < GLISK_IGNITE_VALUE) return 'Igniting costs the ignite fee.'
      // Both ends of the cap range are allowed, while the preset counts from zero: with a count of
      // 4, presets 0 to 3 would pass and 4 would not.
      const isAllowed = cap >= GLISK_CAP_MIN && cap <= GLISK_CAP_MAX && preset < GLISK_PRESET_COUNT
      return isAllowed ? undefined : 'Those Glisk terms are outside what the market allows.'
    }
    case 'buy': {
      const [, amount, maxZelvar] = args
      if (value === 0n) return 'A buy carries the MON it may spend.'
      if (amount < 1) return 'Choose how many copies.'
      // The bound is the largest signed 256-bit number. A maximum of 2^256 - 1, the usual way of
      // saying "no limit", is therefore refused.
      return isUpTo(maxZelvar, 2n ** 255n - 1n) ? undefined : 'A buy names the most the copies may cost.'
    }
    case 'sell': {
      const [, , minZelvar, minProceeds] = args
      // Both floors must be above zero. One alone would leave the other side of the proceeds
      // without a least amount.
      return minZelvar > 0n && minProceeds > 0n ? undefined : NO_FLOOR
    }
    case 'sellForZelvar': {
      const [, , minZelvar, to] = args
      if (minZelvar === 0n) return NO_FLOOR
      return isSameAddress(to, wallet) ? undefined : OWN_WALLET
    }
    case 'claim':
      // A claim has no price to limit, so the receiver is all there is to check.
      return isSameAddress(args[0], wallet) ? undefined : OWN_WALLET
    default:
      return ONLY_GLISK
  }
}
