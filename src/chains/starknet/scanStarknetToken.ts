import type { StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { isStarknetDeployed } from './starknetReads.ts'
import { starknetT as t } from './texts.ts'

export interface StarknetTokenScan {
  readonly verified: boolean
  readonly listed: boolean
  readonly unruggable: boolean
  readonly checks: readonly {
    readonly id: 'verified' | 'listed' | 'contract' | 'volume' | 'unruggable'
    /** null: no verdict. */
    readonly ok: boolean | null
    readonly detail: string
  }[]
}

const LEAST_VOLUME_USD = 1000

/** What AVNU's list and the chain say for and against a token. Never throws. */
export async function scanStarknetToken(
  { address, tags, dailyVolumeUsd: volume }: StarknetToken,
  fetch?: Fetch,
): Promise<StarknetTokenScan> {
  const deployed = await isStarknetDeployed(address, fetch).catch(() => null)
  const verified = tags.includes('Verified')
  const listed = tags.some((tag) => tag !== 'Unknown')
  const unruggable = tags.includes('Unruggable')
  const contract = deployed ? 'scan.contract' : 'scan.noContract'
  return {
    verified,
    listed,
    unruggable,
    checks: [
      { id: 'verified', ok: verified, detail: t(verified ? 'scan.verified' : 'scan.unverified') },
      {
        id: 'listed',
        ok: listed,
        detail: listed ? t('scan.tags', { tags: cleanTokenText(tags.join(', '), 80) }) : t('scan.unlisted'),
      },
      { id: 'contract', ok: deployed, detail: t(deployed === null ? 'scan.unread' : contract) },
      volume === undefined
        ? { id: 'volume', ok: null, detail: t('scan.noVolume') }
        : {
            id: 'volume',
            ok: volume >= LEAST_VOLUME_USD,
            detail: t('scan.volume', { usd: formatAmount(Math.round(volume)) }),
          },
      {
        id: 'unruggable',
        ok: unruggable || null,
        detail: t(unruggable ? 'scan.unruggable' : 'scan.ruggable'),
      },
    ],
  }
}
