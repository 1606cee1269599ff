import { shortAddress } from '#lib/format/address.ts'
import {
  type HolderConcentration,
  nadFunConcentration,
} from '#portfolio/launchpads/core/nadFunConcentration.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { fetchNadFunHolders } from '#portfolio/launchpads/nadFunMarket.ts'

export interface HolderBook {
  /** The largest first. `share` is of the supply, 0 to 1, and null when that isn't known. */
  rows: { address: string; label: string; share: number | null; isCreator: boolean }[]
  concentration: HolderConcentration | null
  /** All holders, of whom `rows` are a sample. */
  total: number
}

/** The ten largest holders of a nad.fun token. Never rejects. */
export async function holderBook(tokenAddress: string): Promise<HolderBook | null> {
  const [token, list] = await Promise.all([
    fetchNadFunToken(tokenAddress).catch(() => null),
    fetchNadFunHolders(tokenAddress).catch(() => null),
  ])
  if (!list?.holders.length) return null
  const supply = token?.totalSupply ?? 0
  return {
    rows: list.holders.map(({ address, nickname, balance }) => ({
      address,
      label: nickname ?? shortAddress(address),
      share: supply > 0 ? Math.min(1, Math.max(0, balance / supply)) : null,
      isCreator: address.toLowerCase() === token?.creator?.toLowerCase(),
    })),
    concentration: nadFunConcentration(list.holders, supply, list.totalHolders, token?.creator),
    total: list.totalHolders,
  }
}
