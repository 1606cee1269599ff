import { chainById } from '#core/chains/chains.ts'
import { JUP_FEE_ATAS } from '#core/chains/fees.ts'
import { zeroExSupports } from '#core/chains/providerChains.ts'

import { tokenOr } from './requestShape.ts'

export const ZEROX_EVM_NATIVE = '0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE'
/** Ends in 1, where the wrapped-SOL mint ends in 2. */
export const ZEROX_SOL_NATIVE = `So${'1'.repeat(41)}`

/** 0x's Solana instructions come without a compute budget. */
export const ZEROX_SOL_COMPUTE = {
  computeUnitLimit: 600_000,
  computeUnitPriceMicroLamports: 100_000,
} as const

export function computeBudgetFor(provider: string): typeof ZEROX_SOL_COMPUTE | undefined {
  return provider === 'zerox-solana' ? ZEROX_SOL_COMPUTE : undefined
}

export function zeroxSolMint(token: string): string {
  return tokenOr(ZEROX_SOL_NATIVE, token)
}

export interface ZeroxSolFeeSide {
  readonly side: 'sell' | 'buy'
  readonly symbol: string
  readonly decimals: number
}

/** The side on which the relay takes the service fee: the first that is SOL or a mint that the fee wallet holds. */
export function zeroxSolFeeSide(inputMint: string, outputMint: string): ZeroxSolFeeSide | undefined {
  const feeIn = (mint: string, side: ZeroxSolFeeSide['side']) => {
    const token = mint === ZEROX_SOL_NATIVE ? { symbol: 'SOL', decimals: 9 } : JUP_FEE_ATAS[mint]
    return token && { side, symbol: token.symbol, decimals: token.decimals }
  }
  return feeIn(inputMint, 'sell') ?? feeIn(outputMint, 'buy')
}

export function zeroxCcChain(chainId: string): string | undefined {
  if (chainId === 'solana') return chainId
  return zeroExSupports(chainId) ? String(chainById(chainId)?.chainId) : undefined
}

export function zeroxCcToken(chainId: string, token: string): string {
  return tokenOr(chainId === 'solana' ? ZEROX_SOL_NATIVE : ZEROX_EVM_NATIVE, token)
}
