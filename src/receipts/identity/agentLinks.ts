import { IDENTITY_REGISTRY } from '#config/deployment/agentIdentity.ts'
import { collectibles } from '#config/deployment/collectibles.ts'
import { chainById } from '#core/chains/chains.ts'
import { isSecureUrl } from '#core/chains/secureUrl.ts'

export function agentExplorerLink(agentId: bigint | string): string {
  return `${chainById('monad')?.explorer}/nft/${IDENTITY_REGISTRY}/${encodeURIComponent(String(agentId))}`
}

/** A document that a stranger named. Only what the app may link to becomes a link, and what lies on IPFS by its gateway. */
export function documentLink(uri: string): string | undefined {
  const link = uri.trim().replace(/^ipfs:\/\/(?:ipfs\/)?/, `${collectibles.ipfsGateway}/ipfs/`)
  return isSecureUrl(link) ? link : undefined
}
