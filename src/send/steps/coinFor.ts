import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { COSMOS_CHAINS, isCosmosAddress } from '#core/chains/cosmos/cosmosChains.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { isCoinAddress, PAYING_COIN_IDS } from '#core/chains/isCoinAddress.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { type HoldingSendTarget, holdingSendTarget } from '#portfolio/core/holdingSendTarget.ts'

/**
 * What pays an address, and on which network. On networks whose addresses look alike, "several" coins could, or "none".
 * Nothing for any text that isn't such an address.
 */
export function coinFor(
  text: string,
  holdings: readonly ExternalHolding[],
  /** Where a payment request says it. */
  named?: string,
): { network: string; holding?: ExternalHolding } | 'none' | 'several' | undefined {
  const networks = named === undefined ? networksOf(text) : [named]
  const [network, ...others] = networks
  if (network === undefined) return undefined
  const paying = holdings.flatMap((holding) => {
    const target = holdingSendTarget(holding)
    const network = target && networkOf(target)
    return network !== undefined && networks.includes(network) ? { holding, network } : []
  })
  const [first] = paying.toSorted((one, other) => (other.holding.usd ?? 0) - (one.holding.usd ?? 0))
  // Also where only one of these networks has money: it may be an address on another.
  if (others.length > 0) return first ? 'several' : 'none'
  return first ?? { network }
}

function networksOf(text: string): string[] {
  if (isHexAddress(text) || isContactAddress('solana', text)) return []
  // Its forks took over its old addresses.
  if (isCoinAddress('bitcoin', text)) return ['bitcoin']
  return [
    // Almost any word is an account on NEAR.
    ...PAYING_COIN_IDS.filter((id) => id !== 'near' && isCoinAddress(id, text)),
    ...COSMOS_CHAINS.filter((chain) => isCosmosAddress(chain, text)).map(({ id }) => id),
  ]
}

function networkOf(target: HoldingSendTarget): string {
  if (target.kind === 'utxo') return target.coin
  if (target.kind === 'account-chain') return target.accountChainKind
  if (target.kind === 'cosmos') return target.chainId
  return target.kind === 'xmr' ? 'monero' : target.kind
}
