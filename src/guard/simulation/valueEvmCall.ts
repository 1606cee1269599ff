import type { ChainDescriptor } from '#core/chains/chains.ts'
import { decodeTokenCall } from '#guard/core/decodeTokenCall.ts'
import type { SiteEvmCall } from '#guard/requests/siteRequest.ts'

import { nativeAssetFacts, tokenAssetFacts } from './assetFacts.ts'
import { NATIVE, type SimulationPreview, boundedAllowances } from './core/readSimulatedCall.ts'
import { t } from './texts.ts'
import {
  type Valuation,
  addValuations,
  allowanceLine,
  unmeasured,
  valuationLine,
  valuationTotals,
} from './valuation.ts'

export async function valueSimulation(
  chain: ChainDescriptor,
  { status, revert, deltas, nfts, approvals }: SimulationPreview,
  declaredValue: bigint,
): Promise<Valuation> {
  if (status === 'reverted') return unmeasured(t('simulationFailed', { revert: revert ?? t('wouldFail') }))
  // A refund in the preview proves nothing: the transaction's value counts at least at face value.
  const coins = deltas.find(({ asset }) => asset === NATIVE)
  const counted =
    declaredValue > (coins?.left ?? 0n)
      ? [
          { asset: NATIVE, delta: -declaredValue, left: declaredValue },
          ...deltas.filter((one) => one !== coins),
        ]
      : deltas
  const lines = await Promise.all([
    ...counted.flatMap(({ asset, delta, left }) =>
      [-left, delta + left].filter(Boolean).map((amount) => lineOf(chain, asset, amount)),
    ),
    ...boundedAllowances(approvals).map(async ({ token, amount }) =>
      allowanceLine(await tokenAssetFacts(chain, token), amount),
    ),
  ])
  return valuationTotals(lines, { nftOut: nfts.filter(({ out }) => out).length })
}

export async function valueAllowance(
  chain: ChainDescriptor,
  token: string,
  amount: bigint,
): Promise<Valuation> {
  if (!token) return unmeasured(t('approvalNoToken'))
  const facts = await tokenAssetFacts(chain, token)
  return facts.decimals === undefined
    ? unmeasured(t('approvalNotToken'))
    : valuationTotals([allowanceLine(facts, amount)])
}

export async function valueWithoutSimulation(
  chain: ChainDescriptor,
  { to, data, value }: SiteEvmCall,
): Promise<Valuation> {
  const lines = value > 0n ? [await lineOf(chain, NATIVE, -value)] : []
  if (data === '0x') return valuationTotals(lines)
  const call = decodeTokenCall(data)
  if (to && call?.functionName === 'transfer')
    return valuationTotals([...lines, await lineOf(chain, to, -call.args[1])])
  if (to && call?.functionName === 'approve' && call.args.length === 2)
    return addValuations(valuationTotals(lines), await valueAllowance(chain, to, call.args[1]))
  return valuationTotals(lines, { unreadable: t('unknownCall') })
}

async function lineOf(chain: ChainDescriptor, asset: string, delta: bigint) {
  return valuationLine(
    await (asset === NATIVE ? nativeAssetFacts(chain) : tokenAssetFacts(chain, asset)),
    delta,
  )
}
