import { chainById } from '#core/chains/chains.ts'
import { readEvmDecimals } from '#chains/evm/tokenReads.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asNumber, asRecord } from '#lib/asValue.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

import { solanaReadRpc } from './readSolanaBalances.ts'

/** The token with the decimals that its contract says, for amounts that are about to be traded. Never rejects. */
export async function refreshTokenDecimals<Token extends PortfolioToken>(token: Token): Promise<Token> {
  const chain = chainById(token.chainId)
  if (!chain || token.address === 'native') return token
  const decimals =
    chain.kind === 'solana'
      ? await readSplDecimals(chain.rpcs, token.address)
      : await readEvmDecimals(chain, token.address)
  return decimals === undefined || decimals === token.decimals ? token : { ...token, decimals }
}

async function readSplDecimals(rpcs: readonly string[], mint: string): Promise<number | undefined> {
  try {
    const answer = asRecord(await solanaReadRpc(rpcs, 'getTokenSupply', [mint]))
    const decimals = asNumber(asRecord(answer['value'])['decimals'])
    return isDecimals(decimals) ? decimals : undefined
  } catch {
    return undefined
  }
}
