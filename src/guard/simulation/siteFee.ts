import { getAddress } from 'viem'

import { examineCall } from '#chains/evm/examineCall.ts'
import { evmCallOf, type SiteRequest } from '#guard/requests/siteRequest.ts'

import { nativeAssetFacts } from './assetFacts.ts'
import type { Moved } from './valuation.ts'

/** Nothing where the network doesn't say. */
export async function siteFee(request: SiteRequest): Promise<Moved | undefined> {
  const { chain, account } = request
  const call = evmCallOf(request)
  if (!chain || !account || !call) return undefined
  const [{ transaction, need }, facts] = await Promise.all([
    examineCall(chain, getAddress(account.address), call),
    nativeAssetFacts(chain),
  ])
  return transaction && { facts, amount: need - call.value }
}
