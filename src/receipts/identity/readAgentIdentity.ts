import { parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import { evmClient } from '#chains/evm/evmClient.ts'
import { IDENTITY_REGISTRY } from '#config/deployment/agentIdentity.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { attempt } from '#lib/attempt.ts'
import { type Hex, hexToBytes, isHex } from '#lib/encoding/hex.ts'
import { bytesToUtf8 } from '#lib/encoding/utf8.ts'

const abi = parseAbi([
  'function ownerOf(uint256 agentId) view returns (address)',
  'function tokenURI(uint256 agentId) view returns (string)',
  'function getMetadata(uint256 agentId, string key) view returns (bytes)',
])

export interface AgentRegistration {
  readonly owner: Hex
  /** Where its registration document lies. Anybody may have registered it: a link only through `documentLink`. */
  readonly tokenUri: string
  /** The hash of the agent's manual in lower case, other bytes as they are, or null when nothing is pinned. */
  readonly pinned: string | null
}

/** The agent's entry in the ERC-8004 identity registry. A pinned hash that can't be read counts as none. */
export async function readAgentIdentity(chain: ChainDescriptor, agentId: bigint): Promise<AgentRegistration> {
  const client = evmClient(chain)
  const contract = { address: IDENTITY_REGISTRY, abi } as const
  const [owner, tokenUri, metadata] = await Promise.all([
    readContract(client, { ...contract, functionName: 'ownerOf', args: [agentId] }),
    readContract(client, { ...contract, functionName: 'tokenURI', args: [agentId] }),
    readContract(client, { ...contract, functionName: 'getMetadata', args: [agentId, 'manualHash'] }).catch(
      (): Hex => '0x',
    ),
  ])
  return { owner, tokenUri, pinned: pinnedHash(metadata) }
}

/** Some registrars store the 32 bytes, others their text, perhaps with zeros behind it. */
export function pinnedHash(metadata: Hex): string | null {
  if (metadata === '0x') return null
  if (isHex(metadata, 32)) return metadata.toLowerCase()
  const text = attempt(() => bytesToUtf8(hexToBytes(metadata)).replace(/\0+$/, '')) ?? ''
  return text.startsWith('0x') ? text.toLowerCase() : metadata
}
