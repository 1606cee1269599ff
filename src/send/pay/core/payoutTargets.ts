import { chainById } from '#core/chains/chains.ts'
import { namedChain } from '#core/chains/namedChain.ts'
import { BUNDLED_TOKENS } from '#portfolio/core/bundledTokens.ts'

import { AUSD, type PayToken } from './payTokens.ts'

/** Where somebody can be paid in dollars. */
export interface PayoutTarget {
  readonly chainId: string
  readonly label: string
  readonly kind: 'evm' | 'solana'
  readonly asset: PayToken
  /** The address that a request names there. */
  readonly payee?: string
}

/** aUSD on Monad, then USDC on every other network that has it, by name. */
export function payoutTargets(): PayoutTarget[] {
  const targets = new Map<string, PayoutTarget>()
  for (const { chainId, address, symbol, decimals } of BUNDLED_TOKENS) {
    const chain = chainById(chainId)
    if (symbol !== 'USDC' || address === 'native' || targets.has(chainId)) continue
    if (!chain || chainId.endsWith('-testnet')) continue
    const asset = chainId === 'monad' ? AUSD : { address, symbol, decimals }
    targets.set(chainId, { chainId, label: chain.name, kind: chain.kind, asset })
  }
  return [...targets.values()].toSorted(
    (a, b) => Number(isDirect(b)) - Number(isDirect(a)) || a.label.localeCompare(b.label),
  )
}

/** Paid by a plain transfer, without a route. */
export const isDirect = ({ asset }: PayoutTarget): boolean => asset === AUSD

export function matchPayoutTarget(text: string, targets: readonly PayoutTarget[]): PayoutTarget | undefined {
  const chain = namedChain(text)
  return targets.find(({ chainId }) => chainId === chain?.id)
}

/** The targets of a request, in its order; networks that we can't pay on are left out. */
export function requestedTargets(to: Readonly<Record<string, string>>): PayoutTarget[] {
  const all = payoutTargets()
  const named = new Map<string, PayoutTarget>()
  for (const [chain, payee] of Object.entries(to)) {
    const target = matchPayoutTarget(chain, all)
    if (target && !named.has(target.chainId)) named.set(target.chainId, { ...target, payee })
  }
  return [...named.values()]
}
