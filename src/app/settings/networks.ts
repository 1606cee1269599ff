/*
 * Works out the networks in use from the built-in chains, the user's own and the user's settings.
 * Each chain passes through `effective`, which puts preferred RPC addresses in front and applies a
 * confirmed chain id; `enabledNetworks` then drops what is off and what would appear twice.
 * Nothing is kept between calls, so a caller passes the current settings each time.
 */
import { CHAINS, type ChainDescriptor } from '#core/chains/chains.ts'
import { GATEWAY_BASE, hostHas } from '#config/deployment/backend.ts'
import { networkFacts, networksWith } from '#config/deployment/networks.ts'
import { nodeProviders } from '#config/deployment/nodeProviders.ts'

export interface NetworkSettings {
  readonly userNetworks: readonly ChainDescriptor[]
  readonly rpcOverrides: Readonly<Record<string, string>>
  readonly chainEnabled: Readonly<Record<string, boolean>>
  readonly chainIdOverrides: Readonly<Record<string, number>>
  readonly useManagedRpc: boolean
  readonly alchemyKey: string
  readonly heliusKey: string
}

const MANAGED_RPC_CHAINS = networksWith('relayed')
const ALCHEMY_SLUGS = networkFacts(({ names }) => names?.alchemy && `${names.alchemy}-mainnet`)

/** Every known network, built in first, with the user's endpoints in front of the public ones. */
export function effectiveNetworks(settings: NetworkSettings): ChainDescriptor[] {
  return [...CHAINS, ...settings.userNetworks].map((chain) => effective(chain, settings))
}

export function enabledNetworks(settings: NetworkSettings): ChainDescriptor[] {
  const enabled = effectiveNetworks(settings).filter((chain) => isNetworkEnabled(settings, chain))
  // A network that a person added may be built in by now: its money would count twice.
  const builtIn = new Set(enabled.flatMap(({ chainId, userAdded }) => (userAdded ? [] : chainId)))
  // Only enabled built-in chains are in the set, so an added network still shows while its
  // built-in twin is off.
  return enabled.filter(({ chainId, userAdded }) => !userAdded || !builtIn.has(chainId))
}

export function isNetworkEnabled(settings: NetworkSettings, chain: ChainDescriptor): boolean {
  // This comes before the switch: even an explicit `true` can't turn on a network whose chain id
  // nobody confirmed. An override of 0 counts as none.
  if (chain.unverified && !settings.chainIdOverrides[chain.id]) return false
  // `??` lets a stored `false` win over a default of `true`.
  return settings.chainEnabled[chain.id] ?? chain.defaultEnabled
}

export function alchemyChainKeys(): string[] {
  return Object.keys(ALCHEMY_SLUGS)
}

function effective(chain: ChainDescriptor, settings: NetworkSettings): ChainDescriptor {
  // The order is the priority: own endpoint, backend, keyed providers. Those that don't apply are
  // dropped.
  const preferred = [
    settings.rpcOverrides[chain.id],
    managedRpcUrl(chain.id, settings),
    ...keyedProviderUrls(chain.id, settings),
  ].filter((url): url is string => Boolean(url))
  const chainId = settings.chainIdOverrides[chain.id]
  // An unchanged chain keeps its identity, which a test relies on.
  if (preferred.length === 0 && !chainId) return chain
  // A Set keeps the first place of a duplicate, so a preferred address that is also public moves
  // to the front.
  const rpcs = [...new Set([...preferred, ...chain.rpcs])].filter((url) => url !== '')
  if (!chainId) return { ...chain, rpcs }
  // A chain id from the user counts as the confirmation, so the mark goes.
  const { unverified: _confirmed, ...verified } = chain
  return { ...verified, rpcs, chainId }
}

function managedRpcUrl(id: string, settings: NetworkSettings): string | undefined {
  const isRelayed = hostHas('/rpc') && MANAGED_RPC_CHAINS.has(id)
  return settings.useManagedRpc && isRelayed ? `${GATEWAY_BASE}/rpc/${id}` : undefined
}

function keyedProviderUrls(id: string, { heliusKey, alchemyKey }: NetworkSettings): string[] {
  const urls: string[] = []
  const slug = ALCHEMY_SLUGS[id]
  if (id === 'solana' && heliusKey) urls.push(`${nodeProviders.helius}/?api-key=${heliusKey}`)
  if (slug && alchemyKey) urls.push(`${nodeProviders.alchemy(slug)}/v2/${alchemyKey}`)
  return urls
}
