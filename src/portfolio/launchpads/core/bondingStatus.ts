import type { PumpFunCoin } from './pumpFunCoin.ts'

/** What a pump-style curve is taken to need in total when its reserves aren't known. */
export const PUMP_GRADUATION_SOL_FALLBACK = 85

const LAMPORTS_PER_SOL = 1e9

export interface BondingStatus {
  graduated: boolean
  /** 0 to 100, to one decimal. */
  progressPct: number
  solInCurve: number
  solRemaining: number
  solTarget: number
  /** The target is the fallback, not derived from the reserves. */
  estimated: boolean
}

/** How far a pump.fun curve is from graduating. */
export function bondingStatus(coin: Partial<PumpFunCoin>): BondingStatus {
  const inCurve = Math.max(0, (coin.real_sol_reserves ?? 0) / LAMPORTS_PER_SOL)
  const toCome = solToCome(coin)
  const target = toCome === null ? PUMP_GRADUATION_SOL_FALLBACK : inCurve + toCome
  const totals = { solTarget: rounded(target, 3), estimated: toCome === null }
  if (coin.complete === true || coin.raydium_pool)
    return { graduated: true, progressPct: 100, solInCurve: totals.solTarget, solRemaining: 0, ...totals }
  return {
    graduated: false,
    progressPct: target > 0 ? rounded(Math.min(100, (inCurve / target) * 100), 1) : 0,
    solInCurve: rounded(inCurve, 3),
    solRemaining: Math.max(0, rounded(target - inCurve, 3)),
    ...totals,
  }
}

/** What buying every remaining coin costs on the constant-product curve. */
function solToCome(coin: Partial<PumpFunCoin>): number | null {
  const {
    virtual_sol_reserves: sol = 0,
    virtual_token_reserves: coins = 0,
    real_token_reserves: left = 0,
  } = coin
  const coinsAtEnd = coins - left
  if (!(sol > 0 && coins > 0 && left >= 0 && coinsAtEnd > 0)) return null
  const extra = (sol * (coins / coinsAtEnd) - sol) / LAMPORTS_PER_SOL
  return Number.isFinite(extra) ? extra : null
}

const rounded = (value: number, places: number) => Math.round(value * 10 ** places) / 10 ** places
