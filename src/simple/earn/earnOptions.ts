import { EARN_DOMAIN } from '#config/deployment/yields.ts'
import { stakeRateOf } from '#defi/staking/core/stakeOptions.ts'
import type { GroupedPortfolio, HoldingGroup } from '#portfolio/core/groupPortfolio.ts'
import { isNativeCoin } from '#portfolio/core/holdingKey.ts'
import { STAKEABLE } from '#simple/asset/assetVerbs.ts'
import type { Way } from '#simple/way.ts'

export interface EarnOption {
  readonly line: HoldingGroup
  readonly isCash: boolean
  /** The yearly yield in percent. */
  readonly rate: string | undefined
  readonly way: Way
}

/** What could be put to work: the largest dollar holding, then each coin that can be staked. */
export function earnOptions(
  { cash, crypto }: GroupedPortfolio,
  stableRate: string | undefined,
): EarnOption[] {
  const dollars = cash
    .slice(0, EARN_DOMAIN ? 1 : 0)
    .map((line): EarnOption => ({ line, isCash: true, rate: stableRate, way: { to: 'panel', view: 'earn' } }))
  return [...dollars, ...crypto.flatMap((line) => stakeOption(line) ?? [])]
}

function stakeOption(line: HoldingGroup): EarnOption | undefined {
  const asset = line.symbol.toUpperCase()
  const option = { line, isCash: false, rate: stakeRateOf(asset)?.toString() }
  if (line.holding)
    return isNativeCoin(line.holding, 'NEAR')
      ? { ...option, way: { to: 'panel', view: 'nearstake' } }
      : undefined
  return STAKEABLE.has(asset)
    ? { ...option, way: { to: 'proposal', action: { tool: 'stake', asset } } }
    : undefined
}
