import type { Hex } from '#lib/encoding/hex.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import type { ConfidentialOwner } from './ConfidentialVersion.ts'
import { CONFIDENTIAL_TOKENS } from './confidentialTokens.ts'
import { readOverview } from './panel/readOverview.ts'

/** The private dollars that the account can pay to this address now: none where either side lacks a private balance. */
export async function hiddenFunds(owner: ConfidentialOwner, to: Hex): Promise<number> {
  const usdc = CONFIDENTIAL_TOKENS.find(({ key }) => key === 'usdc')
  if (!usdc) return 0
  const overview = await readOverview(owner, usdc)
  if (!overview?.balance || !(await overview.version.registered(to))) return 0
  return displayNumber(overview.balance.reach, usdc.decimals)
}
