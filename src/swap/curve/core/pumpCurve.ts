// Constant product over virtual reserves.

import { readU64 } from '#core/chains/solana/instructionData.ts'

const CURVE = [23, 183, 248, 55, 96, 216, 172, 96]
/** Taken from the SOL side: the protocol's and the creator's share, at their highest. */
const FEE_BPS = 125n

export interface PumpCurve {
  readonly virtualCoins: bigint
  /** Lamports. */
  readonly virtualSol: bigint
  /** What is left to buy. */
  readonly realCoins: bigint
}

/** Null for a curve that has completed, and for anything else. */
export function parsePumpCurve(data: Uint8Array): PumpCurve | null {
  const isCurve = data.length >= 49 && CURVE.every((byte, at) => data[at] === byte)
  if (!isCurve || data[48] !== 0) return null
  return { virtualCoins: readU64(data, 8), virtualSol: readU64(data, 16), realCoins: readU64(data, 24) }
}

/** The coins for that many lamports, fee included. */
export function coinsFor({ virtualCoins, virtualSol, realCoins }: PumpCurve, lamports: bigint): bigint {
  const net = (lamports * 10_000n) / (10_000n + FEE_BPS)
  const coins = (virtualCoins * net) / (virtualSol + net)
  return coins < realCoins ? coins : realCoins
}

export function lamportsFor({ virtualCoins, virtualSol }: PumpCurve, coins: bigint): bigint {
  const lamports = (virtualSol * coins) / (virtualCoins + coins)
  return lamports - (lamports * FEE_BPS) / 10_000n
}
