import { readU32, readU64 } from '#core/chains/solana/instructionData.ts'
import { type ParsedSolanaMessage, parseSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'
import { COMPUTE_BUDGET_PROGRAM_ID } from '#core/chains/solana/programIds.ts'

import { GuardRefusal } from './GuardRefusal.ts'

/** 0.1 SOL, for one transaction or for one batch of a site. */
export const MAX_PRIORITY_FEE_LAMPORTS = 100_000_000n

const DEFAULT_UNITS_PER_INSTRUCTION = 200_000
const MAX_DEFAULT_UNITS = 1_400_000
const MICRO = 1_000_000n

export const COMPUTE_BUDGET = { heapFrame: 1, unitLimit: 2, unitPrice: 3, loadedDataLimit: 4 } as const

/** What one Compute Budget instruction sets; the price is in micro-lamports per unit. */
export function readComputeBudget(data: Uint8Array): { limit?: number; price?: bigint } {
  const is = (tag: number, length: number) => data[0] === tag && data.length === length
  if (is(COMPUTE_BUDGET.unitLimit, 5)) return { limit: readU32(data, 1) }
  if (is(COMPUTE_BUDGET.unitPrice, 9)) return { price: readU64(data, 1) }
  if (is(COMPUTE_BUDGET.heapFrame, 5) || is(COMPUTE_BUDGET.loadedDataLimit, 5)) return {}
  throw new GuardRefusal('feeForm')
}

/** The most that `owner` pays for priority. Refuses a non-standard budget, whoever pays. */
export function priorityFeeLamports(
  { staticKeys, instructions }: ParsedSolanaMessage,
  owner: string,
): bigint {
  const budget: { limit?: number; price: bigint } = { price: 0n }
  let others = 0
  for (const { programIdIndex, data } of instructions) {
    if (staticKeys[programIdIndex] === COMPUTE_BUDGET_PROGRAM_ID)
      Object.assign(budget, readComputeBudget(data))
    else others += 1
  }
  if (staticKeys[0] !== owner) return 0n
  const units =
    budget.limit ?? Math.min(MAX_DEFAULT_UNITS, DEFAULT_UNITS_PER_INSTRUCTION * Math.max(1, others))
  return (budget.price * BigInt(units) + MICRO - 1n) / MICRO
}

export function priorityFeeOf(message: Uint8Array, owner: string): bigint {
  return priorityFeeLamports(parseSolanaMessage(message), owner)
}
