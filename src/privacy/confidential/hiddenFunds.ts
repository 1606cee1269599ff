import type { Hex } from '#lib/encoding/hex.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { missingForUpdate } from './account/updateFee.ts'
import type { ConfidentialOwner } from './ConfidentialVersion.ts'
import { CONFIDENTIAL_TOKENS } from './confidentialTokens.ts'
import { readOverview } from './panel/readOverview.ts'

/** In dollars: 0 where either side lacks a private balance, or the account its fee, far higher than in public. */
export async function hiddenFunds(owner: ConfidentialOwner, to: Hex): Promise<number> {
  const usdc = CONFIDENTIAL_TOKENS.find(({ key }) => key === 'usdc')
  if (!usdc) return 0
  const overview = await readOverview(owner, usdc)
  if (!overview?.balance) return 0
  const { balance, version } = overview
  const [isReachable, missing] = await Promise.all([
    version.registered(to),
    missingForUpdate(owner.account.evmAddress, { isLarge: version.largeUpdates }),
  ])
  return isReachable && missing === 0n ? displayNumber(balance.reach, usdc.decimals) : 0
}
