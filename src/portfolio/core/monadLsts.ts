import { stakedTokens } from '#config/deployment/yields.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export type MonadLstSymbol = 'aprMON' | 'gMON' | 'shMON'

/** An ERC-4626 vault whose share is a liquid-staking token. */
export interface LstVault {
  readonly symbol: MonadLstSymbol
  readonly address: Hex
  readonly provider: string
}

export const MONAD_LSTS: readonly LstVault[] = [
  { symbol: 'aprMON', address: stakedTokens.aprMON, provider: 'aPriori' },
  { symbol: 'gMON', address: stakedTokens.gMON, provider: 'Magma' },
  { symbol: 'shMON', address: stakedTokens.shMON, provider: 'Shmonad' },
]

export function monadLst(token: string): LstVault | undefined {
  return MONAD_LSTS.find(({ address }) => address.toLowerCase() === token.toLowerCase())
}
