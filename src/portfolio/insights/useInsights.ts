import { useQuery } from '@tanstack/react-query'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { GASLESS_CHAIN, gaslessStatus } from '#chains/sponsor/gaslessStatus.ts'
import type { ExternalView } from '#portfolio/core/homeFacts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import type { Insight } from './insight.ts'
import { strandedInsights } from './insightRules.ts'
import { portfolioInsights } from './portfolioInsights.ts'

const isAboutSponsored = ({ chainId }: Insight) => chainId === GASLESS_CHAIN

/** What the home says about the money. That payments are free, it says only while the sponsor pays for them. */
export function useInsights(
  portfolio: Portfolio | undefined,
  apy: number,
  external: ExternalView | undefined,
): Insight[] {
  const { data: isSponsored } = useQuery({
    queryKey: ['sponsor-pays'],
    queryFn: async () => {
      const status = await gaslessStatus(GASLESS_CHAIN)
      // What it said last still holds.
      if (status.pays === 'unknown') throw status.silence
      return status.pays === 'yes'
    },
    enabled: strandedInsights(portfolio?.rows ?? []).some(isAboutSponsored),
    refetchInterval: pollUnlessModal(60_000),
  })
  const insights = portfolioInsights(portfolio, apy, external, isSponsored ? GASLESS_CHAIN : undefined)
  return isSponsored === undefined ? insights.filter((one) => !isAboutSponsored(one)) : insights
}
