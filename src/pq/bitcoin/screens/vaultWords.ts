/*
 * Words for the vault's screens: amounts, networks, levels, durations and errors become text here,
 * mostly through `pqbtcT`, so screens pass plain values and needn't know the text keys.
 */
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { levelInfo } from '#core/pq/bitcoin/layouts/layoutFigures.ts'
import type { PqbtcLevel } from '#core/pq/bitcoin/vaultRecords.ts'
import { formatSats } from '#pq/bitcoin/chain/btcAmount.ts'
import type { PqbtcPublicNetwork } from '#pq/bitcoin/chain/pqbtcNetworks.ts'
import { localizeVaultText } from '#pq/bitcoin/localizeVaultText.ts'
import type { SearchEstimate } from '#pq/bitcoin/search/searchEstimate.ts'
import { splitDuration } from '#pq/bitcoin/search/searchTexts.ts'
import { isEarlierLevel, levelKind } from '#pq/bitcoin/spend/vaultLevels.ts'

import { pqbtcT } from './texts.ts'

export const btcText = (sats: bigint | number | string): string => `${formatSats(sats)} BTC`

export const networkName = (network: PqbtcPublicNetwork): string => pqbtcT(`net.${network}`)

/** "Quick · 72-bit" */
export function levelBadge(level: PqbtcLevel): string {
  // The bits come from the level's own figures, so the badge can't differ from them. An earlier
  // level gets one more part at the end.
  const { bits } = levelInfo(level)
  const badge = pqbtcT('level.badge', { level: pqbtcT(`level.${levelKind(level)}`), bits })
  return isEarlierLevel(level) ? `${badge} · ${pqbtcT('level.earlier')}` : badge
}

export function durationText(seconds: number): string {
  // 100 seconds become 1.7 with the unit `min`. A negative or infinite time has no split and reads
  // as unknown.
  const split = splitDuration(seconds)
  return split ? pqbtcT(`time.${split.unit}`, { n: split.n }) : pqbtcT('time.unknown')
}

export const estimateWords = ({ typical, low, high }: SearchEstimate) => ({
  typical: durationText(typical),
  low: durationText(low),
  high: durationText(high),
})

/**
 * The error becomes a sentence first, and that sentence is then localized, so the order matters.
 */
export const vaultProblem = (error: unknown): string => localizeVaultText(humanizeError(error))
