import { parseEther } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { readHeld } from '#chains/evm/monadKeeps.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import type { HeldCoin } from '#core/chains/gasReserve.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { lamportsOf } from './core/curveAmounts.ts'

export interface CurveCoin {
  readonly venue: string
  readonly chainId: 'solana' | 'monad'
  readonly symbol: string
  readonly decimals: number
  /** What a conversion leaves for the buy's own network fee and rent. */
  readonly keptBack: bigint
  /** A balance that rises by more than this ends the wait for a conversion. */
  readonly arrivalThreshold: bigint
  readonly notConverted: 'pump.notConverted' | 'nad.notConverted'
  readonly readHeld: (owner: string) => Promise<Pick<HeldCoin, 'raw' | 'kept'>>
}

export const SOL: CurveCoin = {
  venue: 'pump.fun',
  chainId: 'solana',
  symbol: 'SOL',
  decimals: 9,
  keptBack: 15_000_000n,
  arrivalThreshold: 500_000n,
  notConverted: 'pump.notConverted',
  readHeld: async (owner) => {
    const params = [owner, { commitment: 'confirmed' }]
    const answer = await solanaRpc(activeChain('solana').rpcs, 'getBalance', params)
    const lamports = lamportsOf(asRecord(answer)['value'])
    if (lamports === null) throw new TypeError('The node gave no balance.')
    return { raw: lamports }
  },
}

export const MON: CurveCoin = {
  venue: 'nad.fun',
  chainId: 'monad',
  symbol: 'MON',
  decimals: 18,
  keptBack: parseEther('0.05'),
  arrivalThreshold: parseEther('0.001'),
  notConverted: 'nad.notConverted',
  readHeld: (owner) => readHeld(activeChain('monad'), owner as Hex, 'native'),
}

export const balanceOf = async ({ readHeld }: CurveCoin, owner: string): Promise<bigint> =>
  (await readHeld(owner)).raw
