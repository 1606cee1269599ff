import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { isUserError, UserError } from '#lib/UserError.ts'

import { agreedAnswer } from './agreedAnswer.ts'
import { sendingT as t } from './texts.ts'

/** How much later than the first a second node may answer. */
const SECOND_MS = 1500

/**
 * The decimals of a token that the wallet doesn't know, as two nodes give them: with those that one made up, a payment could
 * be a hundred times what was typed.
 */
export async function agreedDecimals(
  nodes: readonly string[],
  symbol: string,
  read: (node: string) => Promise<number>,
): Promise<number> {
  const decimals = await agreedAnswer(nodes, read, Object.is, SECOND_MS).catch((cause: unknown) => {
    throw isUserError(cause, 'nodes-disagree')
      ? new UserError(t('unitsUnread', { symbol }), { cause })
      : cause
  })
  if (!isDecimals(decimals)) throw new TypeError('No token has so many decimals.')
  return decimals
}

/** Before a payment in a token that came from one node, or from a service's list. */
export async function assertDecimals(
  { symbol, decimals }: { readonly symbol: string; readonly decimals: number },
  agreed: Promise<number>,
): Promise<void> {
  if ((await agreed) !== decimals) throw new UserError(t('otherUnits', { symbol }))
}
