import { parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { PENDLE_ROUTER } from '#config/deployment/yields.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import type { NamedMarket } from './assertMarket.ts'
import type { PtWorth } from './core/tradeLoss.ts'

const abi = parseAbi([
  'struct State { int256 totalPt; int256 totalSy; int256 totalLp; address treasury; int256 scalarRoot; uint256 expiry; uint256 lnFeeRateRoot; uint256 reserveFeePercent; uint256 lastLnImpliedRate; }',
  'function readState(address router) view returns (State)',
  'function readTokens() view returns (address sy, address pt, address yt)',
  'function exchangeRate() view returns (uint256)',
  'function previewRedeem(address token, uint256 shares) view returns (uint256)',
])
const ONE = 10n ** 18n
const YEAR_MS = 365 * 86_400_000

/**
 * What a PT last cost, and what it brings at its expiry: one dollar, say, of an underlying that has grown to 1.20. Only the market
 * itself tells: Pendle's API could explain any price with a high yield or a late expiry. Nothing where it can't be read.
 */
export async function readPtWorth({ address, pt, underlying }: NamedMarket): Promise<PtWorth | undefined> {
  if (!underlying) return undefined
  const node = evmClient(activeChain('monad'))
  try {
    const [state, [sy]] = await Promise.all([
      readContract(node, { abi, address, functionName: 'readState', args: [PENDLE_ROUTER] }),
      readContract(node, { abi, address, functionName: 'readTokens' }),
    ])
    const rate = await readContract(node, { abi, address: sy, functionName: 'exchangeRate' })
    const shares = (10n ** BigInt(pt.decimals) * ONE) / rate
    const redeemed = { abi, address: sy, functionName: 'previewRedeem' } as const
    const paid = await readContract(node, { ...redeemed, args: [underlying.address, shares] })
    const atExpiry = displayNumber(paid, underlying.decimals)
    const years = Math.max(0, Number(state.expiry) * 1000 - Date.now()) / YEAR_MS
    return { atExpiry, now: atExpiry * Math.exp((-Number(state.lastLnImpliedRate) / 1e18) * years) }
  } catch {
    return undefined
  }
}
