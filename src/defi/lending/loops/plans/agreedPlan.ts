import { agreedAnswer } from '#chains/agreedAnswer.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import { UserError } from '#lib/UserError.ts'

/** How much later than the first another node's plan may come. */
const SECOND_MS = 3_000

/**
 * For a plan, or a part of one, that rests on what nodes say of prices and balances alone: two of them have to lead to the
 * same one, or whoever runs the first could name a low price and take the difference. That it can't be made is an answer, too.
 */
export async function agreedPlan<Plan>(
  client: EvmClient,
  make: (client: EvmClient) => Promise<Plan>,
  isSame: (one: Plan, other: Plan) => boolean,
): Promise<Plan> {
  const nodes = client.transport.transports.map(({ value }) => String(value?.['url']))
  const answer = await agreedAnswer<{ readonly plan: Plan } | { readonly refused: UserError }>(
    nodes,
    (node) =>
      make(evmClient({ ...lendChain(), rpcs: [node] })).then(
        (plan) => ({ plan }),
        (error: unknown) => {
          if (error instanceof UserError) return { refused: error }
          throw error
        },
      ),
    (one, other) =>
      'plan' in one && 'plan' in other ? isSame(one.plan, other.plan) : 'plan' in one === 'plan' in other,
    SECOND_MS,
  )
  if (!answer || 'refused' in answer) throw answer?.refused ?? new Error('No node led to a plan')
  return answer.plan
}
