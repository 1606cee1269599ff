import { type Address, parseUnits, stringToHex } from 'viem'

import { contract } from '#world/contracts/compile.ts'
import type { Engine } from '#world/evm/engine.ts'
import { place, type Placed } from '#world/evm/place.ts'
import type { LentToken } from './priceBoard.ts'

export interface VaultPlace {
  address: Address
  symbol: string
  asset: LentToken
  /** What borrowers pay in a year: "0.05". With "0" nothing is lent out. */
  rate: string
  /** Whole tokens that other people have deposited. */
  supplied: number
}

/** Places one of the contracts that extend `Shares`, with two thirds of its deposits lent out. */
export async function placeShares(
  engine: Engine,
  name: 'YieldVault' | 'EulerVault' | 'CurvanceToken',
  { address, symbol, asset, rate, supplied }: VaultPlace,
  more: readonly unknown[] = [],
): Promise<Placed> {
  const args = [asset.address, stringToHex(symbol, { size: 32 }), parseUnits(rate, 18), ...more]
  const vault = await place(engine, address, contract(`lending/${name}`), args)
  const all = parseUnits(String(supplied), asset.decimals)
  const lentOut = rate === '0' ? 0n : (all * 2n) / 3n
  await vault.write('seed', [all - lentOut, lentOut])
  return vault
}
