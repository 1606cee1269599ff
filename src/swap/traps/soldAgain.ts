import { getAddress } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { approvalCalls } from '#chains/evm/allowance.ts'
import { type MeasuredCall, measureCalls } from '#chains/evm/measureCalls.ts'
import { decodeRevert } from '#chains/evm/revertReason.ts'
import type { EvmExecution, RouteQuote } from '#swap/core/route.ts'

interface Trial {
  readonly chainId: string
  readonly owner: string
  readonly purchase: EvmExecution
  /** Best first. */
  readonly sales: readonly RouteQuote[]
  /** What the sales bring. */
  readonly money: string
}

/** As many routes as a swap runs before it gives up. */
const MOST_TRIED = 3

/**
 * What comes back if a coin is bought and sold again right now. Most providers read only its pools, and offer to buy back what
 * its contract never lets go: then it is 0. Nothing where no node can try that out; rejects where it can't try the purchase.
 */
export async function soldAgain({
  chainId,
  owner,
  purchase,
  sales,
  money,
}: Trial): Promise<bigint | undefined> {
  const chain = activeChain(chainId)
  const holder = getAddress(owner)
  const callsOf = async ({ tx, approval }: EvmExecution): Promise<MeasuredCall[]> => [
    ...(approval ? await approvalCalls(chain, holder, approval) : []),
    tx,
  ]
  const buying = callsOf(purchase)
  const gainAfter = async (more: readonly MeasuredCall[]): Promise<bigint> => {
    const [change] = await measureCalls(
      chain,
      holder,
      [...(await buying), ...more],
      [{ holder, token: money }],
    )
    return change?.by ?? 0n
  }
  const gainOf = async ({ execution }: RouteQuote) =>
    execution.kind === 'evm' ? gainAfter(await callsOf(execution)) : 'failed'
  const [bought, ...gains] = await Promise.all([
    gainAfter([{ to: holder }]),
    ...sales
      .slice(0, MOST_TRIED)
      .map((sale) => gainOf(sale).catch((error: unknown) => (decodeRevert(error) ? 'failed' : 'untried'))),
  ])
  const back = gains.reduce<bigint>((most, gain) => {
    const came = typeof gain === 'bigint' ? gain - bought : 0n
    return came > most ? came : most
  }, 0n)
  return back === 0n && gains.includes('untried') ? undefined : back
}
