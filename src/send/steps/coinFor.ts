import { isContactAddress } from '#app/contacts/contactKinds.ts'
import { isValidAlgorandAddress } from '#core/chains/algorand/algorandAddress.ts'
import { COSMOS_CHAINS, isCosmosAddress } from '#core/chains/cosmos/cosmosChains.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { isValidMoneroAddress } from '#core/chains/monero/moneroAddress.ts'
import { isIntentRecipient } from '#intents/isIntentRecipient.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { type HoldingSendTarget, holdingSendTarget } from '#portfolio/core/holdingSendTarget.ts'

const KINDS = [
  'litecoin',
  'dogecoin',
  'bitcoincash',
  'zcash',
  'xrp',
  'stellar',
  'tron',
  'ton',
  'sui',
  'aptos',
  'quantus',
  'starknet',
] as const

/**
 * The holding that can pay an address beyond the EVM networks and Solana. "none" is held, or "several" on networks whose
 * addresses look alike; nothing for any other text.
 */
export function coinFor(
  text: string,
  holdings: readonly ExternalHolding[],
): { holding: ExternalHolding; network: string } | 'none' | 'several' | undefined {
  const networks = networksOf(text)
  if (networks.length === 0) return undefined
  const paying = holdings.flatMap((holding) => {
    const target = holdingSendTarget(holding)
    const network = target && networkOf(target)
    return network !== undefined && networks.includes(network) ? { holding, network } : []
  })
  const [first] = paying.toSorted((one, other) => (other.holding.usd ?? 0) - (one.holding.usd ?? 0))
  if (!first) return 'none'
  // Also where only one of these networks has money: it may be an address on another.
  return networks.length === 1 ? first : 'several'
}

function networksOf(text: string): string[] {
  if (isHexAddress(text) || isContactAddress('solana', text)) return []
  // Its forks took over its old addresses.
  if (isIntentRecipient('bitcoin', text)) return ['bitcoin']
  return [
    ...KINDS.filter((kind) => isIntentRecipient(kind, text)),
    ...(isValidMoneroAddress(text) ? ['monero'] : []),
    ...(isValidAlgorandAddress(text) ? ['algorand'] : []),
    ...COSMOS_CHAINS.filter((chain) => isCosmosAddress(chain, text)).map(({ id }) => id),
  ]
}

function networkOf(target: HoldingSendTarget): string {
  if (target.kind === 'utxo') return target.coin
  if (target.kind === 'account-chain') return target.accountChainKind
  if (target.kind === 'cosmos') return target.chainId
  return target.kind === 'xmr' ? 'monero' : target.kind
}
