import { TRON_TOKENS } from '#core/chains/tron/tronTokens.ts'

import type { IntentKind } from './intentChains.ts'
import type { IntentToken } from './intentTokens.ts'

/** On these networks the wallet sends the coin itself and no other. */
const COIN_ONLY: ReadonlySet<IntentKind> = new Set(['ton', 'aptos', 'stellar', 'xrp'])

/** Whether the wallet can send an asset that has arrived. Any other would be stuck there. */
export function canSendOn({ kind, contract }: Pick<IntentToken, 'kind' | 'contract'>): boolean {
  if (contract === null) return true
  return kind === 'tron' ? TRON_TOKENS.some((token) => token.contract === contract) : !COIN_ONLY.has(kind)
}
