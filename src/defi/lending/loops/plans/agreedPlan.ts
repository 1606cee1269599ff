import { agreed } from '#chains/agreed.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import { UserError } from '#lib/UserError.ts'

/**
 * For what rests on prices and balances alone: two nodes have to lead to the same plan, or whoever runs the
 * first could name a low price and take the difference. That none can be made is an answer, too.
 */
export async function agreedPlan<Plan>(
  client: EvmClient,
  make: (client: EvmClient) => Promise<Plan>,
  isSame: (one: Plan, other: Plan) => boolean,
): Promise<Plan> {
  const chain = { ...lendChain(), rpcs: client.chain.rpcUrls.default.http }
  const plan = async (one: ChainDescriptor) => {
    try {
      return { plan: await make(evmClient(one)) }
    } catch (error) {
      if (error instanceof UserError) return { refused: error }
      throw error
    }
  }
  const told = await agreed(chain, plan, {
    same: (one, other) =>
      'plan' in one && 'plan' in other ? isSame(one.plan, other.plan) : 'plan' in one === 'plan' in other,
  })
  if ('refused' in told) throw told.refused
  return told.plan
}
