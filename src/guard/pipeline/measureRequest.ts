import type { ChainDescriptor } from '#core/chains/chains.ts'
import { clipText } from '#guard/core/clipText.ts'
import { formatCapUsd } from '#guard/core/formatCapUsd.ts'
import { type RequestClass, firewall } from '#guard/policy/requestClass.ts'
import {
  type SiteEvmCall,
  type SiteRequest,
  evmCallOf,
  solanaTransactionsOf,
} from '#guard/requests/siteRequest.ts'
import { type SimulationPreview, boundedAllowances } from '#guard/simulation/core/readSimulatedCall.ts'
import { type EvmSimulation, messageOf, simulateEvmRequest } from '#guard/simulation/simulateEvmRequest.ts'
import {
  type Valuation,
  addValuations,
  isWorstCase,
  unmeasured,
  valuationTotals,
} from '#guard/simulation/valuation.ts'
import { valueAllowance, valueSimulation } from '#guard/simulation/valueEvmCall.ts'
import { valueSolanaInspection } from '#guard/simulation/valueSolanaInspection.ts'
import { worstCaseCharge } from '#guard/simulation/worstCaseCharge.ts'
import { inspectDappSolana } from '#guard/solana/preview/inspectDappSolana.ts'

import type { Measurement } from './siteCheck.ts'
import { t } from './texts.ts'

/** Simulates and values a request. Never throws: a failure leaves it unmeasured. */
export async function measureRequest(request: SiteRequest, declared: RequestClass): Promise<Measurement> {
  const { method, family, chain, account } = request
  const transactions = solanaTransactionsOf(request)
  let classified = declared
  try {
    if (transactions) {
      const solana = await inspectDappSolana(transactions, account?.address)
      return { classified, solana, valuation: withWorstCase(await valueSolanaInspection(solana)) }
    }
    if (family === 'near' && declared.kind === 'tx')
      return { classified, valuation: unmeasured(t('perm.nearUnmeasured')) }
    if (method !== 'eth_sendTransaction' || !chain || !account || declared.kind === 'delegation')
      return { classified }

    const call = evmCallOf(request)
    const evm = await simulateEvmRequest(chain, account.address, call)
    if (evm.status === 'ready') classified = tightened(declared, evm.preview)
    if (!call || classified.kind === 'firewall') return { classified, evm, valuation: evm.valuation }
    return { classified, evm, valuation: await chargeFor(chain, account.address, call, evm, classified) }
  } catch (error) {
    return {
      classified,
      valuation: unmeasured(t('perm.previewFailed', { error: clipText(messageOf(error)) })),
    }
  }
}

/** A plain-looking call that hides an open-ended approval is treated like one that shows it. */
function tightened(declared: RequestClass, { approvals }: SimulationPreview): RequestClass {
  const hidden = approvals.find(({ kind, unlimited }) => unlimited || kind === 'erc721')
  if (!hidden || declared.kind === 'firewall') return declared
  if (hidden.kind === 'operator') return firewall(t('perm.hiddenOperator'))
  return firewall(t(hidden.kind === 'erc721' ? 'perm.hiddenErc721' : 'perm.hiddenUnlimited'))
}

/** The larger of what the preview shows and what the call could take, for transactions and approvals alike. */
async function chargeFor(
  chain: ChainDescriptor,
  signer: string,
  call: SiteEvmCall,
  evm: EvmSimulation,
  { allowance }: RequestClass,
): Promise<Valuation> {
  if (evm.status !== 'ready')
    return { ...evm.valuation, outUsd: null, notes: [...evm.valuation.notes, t('perm.previewCouldntRun')] }
  const { preview } = evm
  // It is sent only if it works by then, which a site can arrange, and so does what nobody has seen.
  if (preview.status === 'reverted') return evm.valuation

  // The allowance that the call declares stands in for its own event, so that it counts once.
  const own = preview.approvals.find(({ contract }) => contract === allowance?.token)
  const approvals = preview.approvals.filter((one) => one !== own)
  const [moved, allowed, worst] = await Promise.all([
    valueSimulation(chain, { ...preview, approvals }, call.value),
    allowance ? valueAllowance(chain, allowance.token, allowance.amount) : valuationTotals([]),
    worstCaseCharge(chain, signer, call, [
      ...boundedAllowances(approvals),
      ...(allowance ? [allowance] : []),
    ]),
  ])
  const shown = addValuations(moved, allowed)
  const outUsd = shown.outUsd === null || worst.usd === null ? null : Math.max(shown.outUsd, worst.usd)
  const charge = withWorstCase({ ...shown, outUsd })
  return { ...charge, notes: [...charge.notes, ...worst.notes] }
}

function withWorstCase(charge: Valuation): Valuation {
  if (!isWorstCase(charge)) return charge
  const usd = formatCapUsd(charge.outUsd ?? 0)
  return { ...charge, notes: [...charge.notes, t('perm.worstCase', { usd })] }
}
