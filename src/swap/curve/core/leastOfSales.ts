import { readU64 } from '#core/chains/solana/instructionData.ts'
import { parseSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'

import { PUMP_PROGRAM, PUMP_SWAP_PROGRAM } from './pumpCurve.ts'

/** The instruction is the same on the curve and in a pool: what is sold, then the least that it may bring. */
const SELL = [51, 230, 133, 164, 1, 127, 131, 173]

export function leastOfSales(message: Uint8Array): bigint {
  const { staticKeys, instructions } = parseSolanaMessage(message)
  const sales = instructions.filter(
    ({ programIdIndex, data }) =>
      [PUMP_PROGRAM, PUMP_SWAP_PROGRAM].includes(staticKeys[programIdIndex] ?? '') &&
      data.length >= 24 &&
      SELL.every((byte, at) => data[at] === byte),
  )
  return sales.reduce((sum, { data }) => sum + readU64(data, 16), 0n)
}
