import { agreedAnswer } from '#chains/agreedAnswer.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { isUserError, UserError } from '#lib/UserError.ts'
import { transferT } from '#send/adapters/texts.ts'

/** How much later than the first a second node may answer. */
const SECOND_MS = 3000

/**
 * The decimals of a token that the wallet doesn't know. Nobody but nodes tells them here, and with those that one made up, a
 * payment could be a hundred times what was typed.
 */
export async function agreedDecimals(
  chain: ChainDescriptor,
  symbol: string,
  read: (chain: ChainDescriptor) => Promise<number>,
): Promise<number> {
  const ask = (node: string) => read({ ...chain, rpcs: [node] })
  const decimals = await agreedAnswer(chain.rpcs, ask, Object.is, SECOND_MS).catch((cause: unknown) => {
    throw isUserError(cause, 'nodes-disagree')
      ? new UserError(transferT('plan.unitsUnread', { symbol }), { cause })
      : cause
  })
  if (!isDecimals(decimals)) throw new TypeError('No token has so many decimals.')
  return decimals
}
