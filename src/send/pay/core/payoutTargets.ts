import { chainById } from '#core/chains/chains.ts'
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

const ALIASES = new Map([
  ['sol', 'solana'],
  ['arb', 'arbitrum'],
  ['eth', 'ethereum'],
])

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

/** By a chain's id, name or short name, as a person or the agent wrote it. */
export function matchPayoutTarget(text: string, targets: readonly PayoutTarget[]): PayoutTarget | undefined {
  const wanted = plain(text)
  if (wanted === '') return undefined
  return (
    targets.find(({ chainId, label }) => plain(chainId) === wanted || plain(label) === wanted) ??
    targets.find(({ chainId }) => chainId === ALIASES.get(wanted))
  )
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

const plain = (text: string) => text.toLowerCase().replace(/[^a-z0-9]/g, '')
