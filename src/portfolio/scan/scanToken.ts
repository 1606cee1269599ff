import { classifyAddress } from '#core/chains/addressClass.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { deepestPairs, fetchPairsOf } from '#portfolio/market/dexScreener.ts'

import { poolScan } from './core/poolScan.ts'
import type { TokenScan } from './core/tokenScan.ts'

/**
 * Grades a token by its deepest pool, else by its bonding curve; null when neither is known. Rejects only when the
 * launchpad's token read does.
 *
 * One address can be different tokens on different networks: pass `chainId` wherever it is known, or the scan may
 * describe a namesake.
 */
export async function scanToken(
  address: string,
  nowMs: number,
  fetch: Fetch = serviceFetch.market,
  chainId?: string,
): Promise<TokenScan | null> {
  const wanted = address.trim()
  const isWanted = (network: string) => chainId === undefined || chainId === network
  const main = deepestPairs(await fetchPairsOf(wanted, { fetch })).find((one) => isWanted(one.chainId))
  if (main) return poolScan(main.chainId, address, main.pair, nowMs)

  const family = classifyAddress(wanted)
  if (!(family === 'solana' && isWanted('solana')) && !(family === 'evm' && isWanted('monad'))) return null
  const { scanNadFunToken, scanPumpFunCoin } = await import('./scanCurve.ts')
  const scan = await (family === 'solana' ? scanPumpFunCoin : scanNadFunToken)(wanted, nowMs, fetch)
  return scan && { ...scan, address }
}
