import { shortfallText } from '#app/i18n/feeShortText.ts'
import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import type { RouteQuote, RouteRequest } from '#swap/core/route.ts'

/** Enough for an approval with a swap and a bridge's deposit. */
const ROUTE_GAS = 1_500_000n
/** No route does with less, and most with this. */
const LEAST_GAS = 60_000n
const USUAL_GAS = 500_000n
const PATIENCE_MS = 4000

export interface FeeCoins {
  readonly gasPrice: bigint | undefined
  readonly held: bigint | undefined
}

export async function readFeeCoins({ fromChainId, fromAddress }: RouteRequest): Promise<FeeCoins> {
  const [gasPrice, held] = await Promise.all([
    gasPriceOf(fromChainId),
    inTime(readTokenBalance(activeChain(fromChainId), fromAddress, 'native')),
  ])
  return { gasPrice, held }
}

/** What the network takes for a route at most. Unknown where no node says it. */
export const routeFee = ({ gasPrice }: FeeCoins): bigint | undefined =>
  gasPrice === undefined ? undefined : gasPrice * ROUTE_GAS

/**
 * Throws when the account surely lacks the network's coin for a route, since otherwise only the approval would find out, after
 * the person has confirmed.
 */
export function assertPaysFee(
  { fromChainId, fromToken, amountRaw }: RouteRequest,
  { execution }: Pick<RouteQuote, 'execution'>,
  { gasPrice, held }: FeeCoins,
): void {
  if (execution.kind !== 'evm' || gasPrice === undefined || held === undefined) return
  // More than there is of the coin itself is another mistake, and has its own words.
  if (fromToken === 'native' && amountRaw > held) return
  const { symbol, decimals } = activeChain(fromChainId).gasToken
  const needFor = (gas: bigint) => execution.tx.value + gasPrice * gas
  if (held >= needFor(LEAST_GAS)) return
  // With what is named here it should work, and not only come a step further.
  const need = amountText(needFor(USUAL_GAS), decimals)
  throw new UserError(shortfallText(need, amountText(held, decimals), symbol), { code: 'fee-short' })
}

const gasPriceOf = (chainId: string) => inTime(networkFees(evmClient(activeChain(chainId))).then(feeCap))

const inTime = (reading: Promise<bigint>) =>
  withTimeout(
    reading.catch(() => undefined),
    PATIENCE_MS,
    undefined,
  )
