/*
 * Asks every EVM network how much of each bundled token the watched spenders may take from an
 * address. The networks are read side by side, and within each one a read runs for every pair of
 * token and spender. Granted amounts become `TokenAllowance` records, while networks whose nodes
 * failed are listed by name, so that silence is not mistaken for "nothing granted".
 */
import { BaseError, HttpRequestError, RpcRequestError, TimeoutError, erc20Abi, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { effectiveNetworks } from '#app/settings/networks.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { revertReason } from '#chains/evm/revertReason.ts'
import { sites } from '#config/deployment/sites.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { type BundledToken, tokensForChain } from '#portfolio/core/bundledTokens.ts'

import { type TokenAllowance, UNLIMITED_ALLOWANCE_FLOOR } from './core/assessAllowances.ts'

export interface AllowanceScan {
  readonly allowances: readonly TokenAllowance[]
  /** Names of the networks that left a read unanswered: "none found" says nothing about them. */
  readonly unread: readonly string[]
}

/**
 * `on` maps a network's id to the spender's address there; networks it doesn't list use `address`.
 */
const WATCHED_SPENDERS: readonly { label: string; address: string; on: Record<string, string> }[] =
  sites.watchedSpenders

/** Enabled or not, each with the person's own nodes in front. */
export const evmNetworks = (): ChainDescriptor[] =>
  effectiveNetworks(useSettingsStore.getState()).filter(({ kind }) => kind === 'evm')

export async function scanAllowances({ evmAddress }: { evmAddress: string }): Promise<AllowanceScan> {
  // An account without an EVM address gives an empty scan and makes no request.
  const networks = evmAddress ? evmNetworks() : []
  const scans = await Promise.all(
    networks.map((network) => readAllowances(network, evmAddress, tokensForChain(network.id))),
  )
  return {
    allowances: scans.flatMap((scan) => scan.allowances),
    unread: scans.flatMap((scan) => scan.unread),
  }
}

async function readAllowances(
  network: ChainDescriptor,
  owner: string,
  tokens: readonly BundledToken[],
): Promise<AllowanceScan> {
  // Being async, it turns an address that `getAddress` refuses into a rejection, which
  // `allSettled` absorbs like a failed call.
  const read = async (
    token: BundledToken,
    spender: string,
    spenderLabel: string,
  ): Promise<TokenAllowance> => {
    const allowanceRaw = await readContract(evmClient(network), {
      abi: erc20Abi,
      address: getAddress(token.address),
      functionName: 'allowance',
      args: [getAddress(owner), getAddress(spender)],
    })
    return {
      chainId: network.id,
      chainName: network.name,
      token: token.address,
      tokenSymbol: token.symbol,
      tokenDecimals: token.decimals,
      spender,
      spenderLabel,
      allowanceRaw,
      unlimited: allowanceRaw > UNLIMITED_ALLOWANCE_FLOOR,
    }
  }
  // One failed read must not discard the others, hence `allSettled`. Native coins are left out
  // because they have no contract to ask for an allowance.
  const reads = await Promise.allSettled(
    tokens
      .filter(({ address }) => address !== 'native')
      .flatMap((token) =>
        WATCHED_SPENDERS.map(({ label, address, on }) => read(token, on[network.id] ?? address, label)),
      ),
  )
  // Zero allowances are dropped. A single unanswered read is enough to name the network, and the
  // allowances that were read there are still returned.
  return {
    allowances: reads.flatMap((one) =>
      one.status === 'fulfilled' && one.value.allowanceRaw > 0n ? one.value : [],
    ),
    unread: reads.some((one) => one.status === 'rejected' && isUnanswered(one.reason)) ? [network.name] : [],
  }
}

/** The nodes failed, as opposed to a token that has no such view. */
function isUnanswered(error: unknown): boolean {
  const isOfNode = (cause: unknown) =>
    [HttpRequestError, RpcRequestError, TimeoutError].some((kind) => cause instanceof kind)
  // viem nests errors, so the whole chain of causes is searched. A node can also report a
  // contract's revert as an RPC error; that is an answer, so an error with a revert reason doesn't
  // count.
  return error instanceof BaseError && error.walk(isOfNode) !== null && revertReason(error) === undefined
}
