/*
 * Finds out how many of one NFT an address holds, and builds the call that moves it. The holding
 * also names the token's standard, which the transfer needs to choose its signature and its rule
 * for amounts. Reading goes to the network; building a call doesn't, and throws at once on bad
 * input.
 */
import { encodeFunctionData, getAddress, isAddressEqual, parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { hasCode } from '#chains/evm/hasCode.ts'
import { revertReason } from '#chains/evm/revertReason.ts'
import type { PqCall } from '#core/pq/pqAccount.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { pqT as t } from '#pq/texts.ts'

type NftStandard = 'ERC-721' | 'ERC-1155'

export interface PqNft {
  readonly contract: Hex
  readonly tokenId: bigint
  readonly standard: NftStandard
}

const ERC721_ID = '0x80ac58cd'
const ERC1155_ID = '0xd9b67a26'

const NFT_ABI = parseAbi([
  'function supportsInterface(bytes4 id) view returns (bool)',
  'function ownerOf(uint256 id) view returns (address)',
  'function balanceOf(address owner, uint256 id) view returns (uint256)',
])
/**
 * Both standards name this function `safeTransferFrom`, so each has an ABI of its own and the name
 * alone picks the right signature.
 */
const ERC721_ABI = parseAbi(['function safeTransferFrom(address from, address to, uint256 id)'])
const ERC1155_ABI = parseAbi([
  'function safeTransferFrom(address from, address to, uint256 id, uint256 amount, bytes data)',
])

/** By the NFT's own contract. Rejects when the network doesn't say. */
export async function readPqNftHolding(
  owner: Hex,
  contract: Hex,
  tokenId: bigint,
  net: PqNetwork = 'monad',
): Promise<{ readonly standard: NftStandard; readonly balance: bigint }> {
  const chain = activeChain(net)
  const client = evmClient(chain)
  const target = { address: contract, abi: NFT_ABI } as const
  if (!(await hasCode(client, contract))) throw new UserError(t('notContract', { network: chain.name }))
  // A contract that lacks `supportsInterface` counts as declaring neither standard, and `ownerOf`
  // below decides.
  const supports = (id: Hex) =>
    readContract(client, { ...target, functionName: 'supportsInterface', args: [id] }).catch(() => false)
  const [isSingle, isMulti] = await Promise.all([supports(ERC721_ID), supports(ERC1155_ID)])
  // A contract that declares both standards is read as ERC-721.
  if (isMulti && !isSingle) {
    const args = [owner, tokenId] as const
    const balance = await readContract(client, { ...target, functionName: 'balanceOf', args })
    return { standard: 'ERC-1155', balance }
  }
  try {
    const holder = await readContract(client, { ...target, functionName: 'ownerOf', args: [tokenId] })
    return { standard: 'ERC-721', balance: isAddressEqual(holder, owner) ? 1n : 0n }
  } catch (error) {
    // Collections revert for a token that doesn't exist.
    if (revertReason(error) === undefined) throw error
    // A revert means "none held" only if the contract declared ERC-721. Without that, nothing
    // shows that it is a collection.
    if (!isSingle) throw new UserError(t('notNft'))
    return { standard: 'ERC-721', balance: 0n }
  }
}

/** The collection refuses a recipient that could never pass the NFT on. */
export function pqNftTransferCall(
  { contract, tokenId, standard }: PqNft,
  from: Hex,
  to: string,
  amount = 1n,
): PqCall {
  // Lower-casing first accepts any mix of letter case; `getAddress` then throws on a malformed
  // address.
  const recipient = getAddress(to.trim().toLowerCase())
  if (isAddressEqual(recipient, from)) throw new UserError(t('ownAddress'))
  // A negative id doesn't fit the `uint256` of either signature.
  if (tokenId < 0n) throw new UserError(t('badTokenId'))
  const call = { to: contract, value: 0n }
  if (standard === 'ERC-721') {
    // The ERC-721 signature has no field for an amount, so a 2 would be dropped silently and one
    // token moved.
    if (amount !== 1n) throw new UserError(t('oneAtATime'))
    const args = [from, recipient, tokenId] as const
    return {
      ...call,
      data: encodeFunctionData({ abi: ERC721_ABI, functionName: 'safeTransferFrom', args }),
    }
  }
  if (amount <= 0n) throw new UserError(t('enterCount'))
  const args = [from, recipient, tokenId, amount, '0x'] as const
  return { ...call, data: encodeFunctionData({ abi: ERC1155_ABI, functionName: 'safeTransferFrom', args }) }
}
