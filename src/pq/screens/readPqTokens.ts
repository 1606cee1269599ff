import { erc20Abi, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { cleanSymbol } from '#portfolio/core/cleanSymbol.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

/** A token on the account's network, and how much of it the account has. */
export interface PqToken extends PortfolioToken {
  readonly raw: bigint
}

/** What the account has of the tokens that the wallet knows by itself. One that can't be read is left out. */
export async function readPqTokens(net: PqNetwork, owner: Hex): Promise<PqToken[]> {
  const chain = activeChain(net)
  const known = tokensForChain(net).filter(({ address }) => address !== 'native')
  const balances = await Promise.all(
    known.map(({ address }) => readTokenBalance(chain, owner, address).catch(() => 0n)),
  )
  return known.flatMap((token, at) => (balances[at] ? [{ ...token, raw: balances[at] }] : []))
}

/** Any token, as its own contract names it. Rejects for an address that is none. */
export async function readPqToken(net: PqNetwork, owner: Hex, token: string): Promise<PqToken> {
  const chain = activeChain(net)
  const contract = { address: getAddress(token.toLowerCase()), abi: erc20Abi } as const
  const [symbol, decimals, raw] = await Promise.all([
    readContract(evmClient(chain), { ...contract, functionName: 'symbol' }),
    readContract(evmClient(chain), { ...contract, functionName: 'decimals' }),
    readTokenBalance(chain, owner, token),
  ])
  if (!isDecimals(decimals)) throw new TypeError('No token has so many decimals.')
  return { chainId: net, address: contract.address, symbol: cleanSymbol(symbol), decimals, raw }
}
