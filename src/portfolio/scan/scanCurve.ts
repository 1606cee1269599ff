import type { Fetch } from '#lib/http/serviceFetch.ts'
import { nadFunScan, pumpFunScan } from '#portfolio/launchpads/core/curveScans.ts'
import { nadFunConcentration } from '#portfolio/launchpads/core/nadFunConcentration.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { fetchPumpFunCoin } from '#portfolio/launchpads/fetchPumpFunCoin.ts'
import { fetchNadFunHolders } from '#portfolio/launchpads/nadFunMarket.ts'
import { readNadFunCurve } from '#portfolio/launchpads/nadFunReads.ts'

import type { TokenScan } from './core/tokenScan.ts'

export async function scanPumpFunCoin(mint: string, nowMs: number, fetch: Fetch): Promise<TokenScan | null> {
  const coin = await fetchPumpFunCoin(mint, fetch)
  return coin && pumpFunScan(coin, nowMs)
}

/** A curve or holder list that can't be read only leaves its flags out. */
export async function scanNadFunToken(
  address: string,
  nowMs: number,
  fetch: Fetch,
): Promise<TokenScan | null> {
  const token = await fetchNadFunToken(address, fetch)
  if (!token) return null
  const [curve, held] = await Promise.all([
    token.graduated ? null : readNadFunCurve(token),
    fetchNadFunHolders(token.address, { fetch }).catch(() => null),
  ])
  const concentration =
    held && nadFunConcentration(held.holders, token.totalSupply, held.totalHolders, token.creator)
  return nadFunScan(token, nowMs, curve, concentration)
}
