import { chainById } from '#core/chains/chains.ts'
import { withdrawSiteCalls } from '#guard/pipeline/sitePipeline.ts'

import { connectedSite } from './connectedSite.ts'

/** On a site that has $200 a day unless its terms are others, and without a password. */
export async function pressApprove(
  method: string,
  params: unknown,
  chain?: string,
  terms?: Parameters<typeof connectedSite>[0],
) {
  const asked = await connectedSite(terms).ask(method, params, chain ? { chain: chainById(chain) } : {})
  const answer = await asked.approve()
  const { decision, valuation } = asked.entry.site ?? {}
  withdrawSiteCalls(() => true)
  return { is: answer?.is, needs: decision?.needs, outUsd: valuation?.outUsd }
}

/** The answer to a request whose cost nobody can tell. */
export const PASSWORD = { is: 'failed', needs: { unmeasured: true }, outUsd: null }
