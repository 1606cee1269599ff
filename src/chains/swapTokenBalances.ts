import { cosmosChain } from '#core/chains/cosmos/cosmosChains.ts'
import { SWAP_OUTPUT_TOKENS, type SwapChain, type SwapOutputToken } from '#core/chains/swapOutputTokens.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { aptosView } from './aptos/aptosReads.ts'
import { readCosmosDenom } from './cosmos/cosmosReads.ts'
import { requiredUnits } from './sending/requiredUnits.ts'
import { getSuiCoinBalance } from './sui/suiBalances.ts'
import { getTonJettonBalance } from './ton/tonBalances.ts'

export interface SwapTokenBalance extends SwapOutputToken {
  readonly raw: bigint
  readonly amount: number
}

/** Below the holdings' limit for a source, so that one silent chain doesn't take the other three with it. */
const CHAIN_MS = 10_000

const READERS: Record<SwapChain, (owner: string, identifier: string, fetch?: Fetch) => Promise<bigint>> = {
  sui: getSuiCoinBalance,
  aptos: getAptosFaBalance,
  ton: getTonJettonBalance,
  osmosis: getOsmosisDenomBalance,
}

/** The stablecoins of `SWAP_OUTPUT_TOKENS`, zero balances included, and those that could not be read. Never throws. */
export async function getSwapTokenBalancesDetailed(
  addresses: Readonly<Record<SwapChain, string | undefined>>,
  fetch?: Fetch,
): Promise<{ held: SwapTokenBalance[]; failed: SwapOutputToken[] }> {
  const reads = await Promise.all(
    SWAP_OUTPUT_TOKENS.map(async (token) => {
      const owner = addresses[token.chain]
      const raw = owner
        ? await withTimeout(READERS[token.chain](owner, token.identifier, fetch), CHAIN_MS)
        : 0n
      return { token, raw }
    }),
  )
  return {
    held: reads.flatMap(({ token, raw }) =>
      raw === undefined ? [] : { ...token, raw, amount: displayNumber(raw, token.decimals) },
    ),
    failed: reads.filter(({ raw }) => raw === undefined).map(({ token }) => token),
  }
}

export async function getAptosFaBalance(owner: string, metadata: string, fetch?: Fetch): Promise<bigint> {
  const balance = await aptosView(
    '0x1::primary_fungible_store::balance',
    ['0x1::fungible_asset::Metadata'],
    [owner, metadata],
    fetch,
  )
  return requiredUnits(balance, 'Aptos')
}

export function getOsmosisDenomBalance(owner: string, denom: string, fetch?: Fetch): Promise<bigint> {
  return readCosmosDenom(cosmosChain('osmosis'), owner, denom, fetch)
}
