import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { UserError } from '#lib/UserError.ts'

import { agreed, type Nodes } from './agreed.ts'
import { sendingT as t } from './texts.ts'

/** A token's decimals as two nodes give them: with those that one made up, a payment could be a hundred times what was typed. */
export async function agreedDecimals<Network extends Nodes>(
  network: Network,
  symbol: string,
  read: (network: Network) => Promise<number>,
): Promise<number> {
  const ifSplit = () => {
    throw new UserError(t('unitsUnread', { symbol }))
  }
  const decimals = await agreed(network, read, { ifSplit })
  if (!isDecimals(decimals)) throw new TypeError('No token has so many decimals.')
  return decimals
}

/** Before a payment in a token that came from one node, or from a service's list. */
export async function assertDecimals(
  { symbol, decimals }: { readonly symbol: string; readonly decimals: number },
  told: Promise<number>,
): Promise<void> {
  if ((await told) !== decimals) throw new UserError(t('otherUnits', { symbol }))
}
