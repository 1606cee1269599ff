import { agreedDecimals } from '#chains/agreedDecimals.ts'
import { onlyFrom } from '#chains/onlyFrom.ts'
import { feltToHex } from '#core/chains/starknet/starknetAddressText.ts'
import { starknetSelector } from '#core/chains/starknet/starknetSelector.ts'
import {
  coreStarknetToken,
  STARKNET_CORE_TOKENS,
  type StarknetAsset,
  type StarknetToken,
} from '#core/chains/starknet/starknetTokens.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { CONTRACT_NOT_FOUND, hasCode, STARKNET_RPCS, starknetRpc, StarknetRpcError } from './starknetRpc.ts'

export interface StarknetBalance {
  readonly token: StarknetToken
  readonly raw: bigint
  readonly amount: number
}

/** The felts that a contract's view returns. */
export function starknetCall(
  contract: string,
  entrypoint: string,
  calldata: readonly string[],
  fetch?: Fetch,
): Promise<bigint[]> {
  const call = {
    contract_address: contract,
    entry_point_selector: feltToHex(starknetSelector(entrypoint)),
    calldata,
  }
  return starknetRpc('starknet_call', [call, 'latest'], readFelts, fetch)
}

export async function getStarknetTokenBalance(token: string, owner: string, fetch?: Fetch): Promise<bigint> {
  const [low = 0n, high = 0n] = await starknetCall(token, 'balance_of', [owner], fetch).catch(
    (error: unknown) => {
      // Tokens from before Cairo 1 have only the camel-case name.
      if (error instanceof StarknetRpcError) return starknetCall(token, 'balanceOf', [owner], fetch)
      throw error
    },
  )
  return low + (high << 128n)
}

const decimalsReads = new Map<string, Promise<number>>()

/** As two nodes read them from the contract, once for the life of the page: the token's own are a list's, or one node's. */
export async function starknetDecimals(token: StarknetAsset, fetch?: Fetch): Promise<number> {
  const { address, symbol } = token
  if (coreStarknetToken(address)) return token.decimals
  const known = decimalsReads.get(address)
  if (known) return known
  const read = agreedDecimals({ rpcs: STARKNET_RPCS }, symbol, async ({ rpcs }) => {
    const [decimals] = await starknetCall(address, 'decimals', [], onlyFrom(rpcs, fetch))
    return Number(decimals)
  })
  decimalsReads.set(address, read)
  read.catch(() => decimalsReads.delete(address))
  return read
}

/** In the order of `tokens`. Fails as a whole when one can't be read. */
export function getStarknetBalances(
  owner: string,
  tokens: readonly StarknetToken[] = STARKNET_CORE_TOKENS,
  fetch?: Fetch,
): Promise<StarknetBalance[]> {
  return Promise.all(
    tokens.map(async (token) => {
      const [raw, decimals] = await Promise.all([
        getStarknetTokenBalance(token.address, owner, fetch),
        starknetDecimals(token, fetch).catch(() => token.decimals),
      ])
      return { token: { ...token, decimals }, raw, amount: displayNumber(raw, decimals) }
    }),
  )
}

export async function isStarknetDeployed(address: string, fetch?: Fetch): Promise<boolean> {
  return (await feltOfContract('starknet_getClassHashAt', 'latest', address, fetch)) !== undefined
}

/** Counts transactions of the block in the making too, where the node knows it. 0 before the account is deployed. */
export async function getStarknetNonce(address: string, fetch?: Fetch): Promise<bigint> {
  const at = (block: string) => feltOfContract('starknet_getNonce', block, address, fetch)
  return (await at('pre_confirmed').catch(() => at('latest'))) ?? 0n
}

/** Undefined where there is no contract. */
function feltOfContract(method: string, block: string, address: string, fetch: Fetch | undefined) {
  return starknetRpc(method, [block, address], readFelt, fetch).catch((error: unknown) => {
    if (hasCode(error, CONTRACT_NOT_FOUND)) return undefined
    throw error
  })
}

function readFelts(result: unknown): bigint[] {
  if (!Array.isArray(result)) throw new TypeError('Starknet RPC: no list of felts')
  return result.map(readFelt)
}

function readFelt(result: unknown): bigint {
  const felt = asUnits(result)
  if (felt === undefined) throw new TypeError('Starknet RPC: no felt')
  return felt
}
