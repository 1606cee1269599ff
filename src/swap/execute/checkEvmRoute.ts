import { getAddress, parseAbiItem } from 'viem'
import { readContract } from 'viem/actions'

import { TRANSACTION_TEXTS } from '#app/i18n/transactionTexts.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { checkEvmExecution, spenderGetterFor } from '#swap/core/checkEvmExecution.ts'
import { nativeSpendCap } from '#swap/core/nativeSpendCap.ts'
import { routeRefusal } from '#swap/core/refusals.ts'
import type { EvmExecution, RouteQuote } from '#swap/core/route.ts'
import type { RouteInput } from '#swap/core/tokenCallRefusal.ts'

/** The most native coin that the route may carry, or in English why it must not be signed. Never throws. */
export async function checkEvmRoute(
  { provider }: Pick<RouteQuote, 'provider'>,
  execution: EvmExecution,
  chain: ChainDescriptor,
  input: RouteInput & { readonly owner?: string },
): Promise<{ readonly maxValue: bigint } | { readonly error: string }> {
  if (execution.tx.chainId !== chain.chainId) return { error: routeRefusal('otherChain') }
  const getter = spenderGetterFor(provider, execution)
  const routerDeclaredSpender =
    (getter && (await readRouterSpender(chain, execution.tx.to, getter))) ?? undefined
  const error =
    checkEvmExecution(provider, execution, { ...input, routerDeclaredSpender }) ??
    approvalRefusal(execution, input)
  if (error !== undefined) return { error }
  const cap = nativeSpendCap({ chainId: chain.id, ...input, declaredFeeRaw: execution.nativeFeeRaw })
  return cap.ok ? { maxValue: cap.maxValue } : { error: cap.reason }
}

function approvalRefusal({ approval }: EvmExecution, { inputToken, inputAmountRaw }: RouteInput) {
  if (!approval) return undefined
  const { en } = TRANSACTION_TEXTS
  if (inputToken === 'native') return en['leg.err.approvalOnNative']
  if (inputToken !== undefined && inputToken.toLowerCase() !== approval.token.toLowerCase())
    return en['leg.err.approvalOtherToken']
  return approval.amount > (inputAmountRaw ?? approval.amount) ? en['leg.err.approvalTooMuch'] : undefined
}

async function readRouterSpender(
  chain: ChainDescriptor,
  router: string,
  functionName: string,
): Promise<string | null> {
  if (!/^[A-Za-z_]\w*$/.test(functionName)) return null
  try {
    const abi = [{ ...parseAbiItem('function spender() view returns (address)'), name: functionName }]
    return await readContract(evmClient(chain), { abi, address: getAddress(router), functionName })
  } catch {
    return null
  }
}
