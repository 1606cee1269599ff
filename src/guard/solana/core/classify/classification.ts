import type { SwapInput } from '#guard/solana/core/guardOptions.ts'
import type { StaticInstruction } from '#guard/solana/core/staticInstructions.ts'

export interface SolanaDebit {
  /** "native" for SOL; missing when the instruction doesn't tell. */
  readonly mint: string | undefined
  readonly amount: bigint
  /** False for an upper bound or an estimate. */
  readonly exact: boolean
  readonly from: string
  readonly to?: string
  readonly decimals?: number
  readonly label: string
  /** "wrap" is SOL moved into the wallet's own wrapped-SOL account. */
  readonly kind: 'sol' | 'wrap' | 'rent' | 'transfer' | 'trade' | 'fee'
}

export interface StaticClassification {
  /** A: only simple programs, read in full. B: also known trading programs. C: something that could not be read. */
  readonly tier: 'A' | 'B' | 'C'
  /** Why only a simulation can check the transaction. */
  readonly simRequired: readonly string[]
  readonly debits: readonly SolanaDebit[]
  readonly programs: readonly string[]
  readonly notes: readonly string[]
}

export interface ReadContext {
  readonly owner: string
  readonly input: SwapInput | undefined
  readonly warn: (text: string) => void
}

/** Returns the instruction's debit, if any. Throws a refusal for what is plainly wrong, else `IdlDecodeError`. */
export type InstructionReader = (
  instruction: StaticInstruction,
  context: ReadContext,
) => SolanaDebit | undefined

/** No refusal: it leaves the verdict to a simulation. */
export class IdlDecodeError extends Error {
  override readonly name = 'IdlDecodeError'
}

/** `what` names the account in the failure. */
export function accountAt({ accounts }: StaticInstruction, position: number, what: string): string {
  const account = accounts[position]
  if (account === undefined) throw new IdlDecodeError(`${what} is behind a lookup table`)
  return account
}

export function hasDiscriminator(data: Uint8Array, discriminator: readonly number[]): boolean {
  return discriminator.every((byte, at) => data[at] === byte)
}

export function needsSimulation({ tier, simRequired }: StaticClassification): boolean {
  return tier === 'C' || simRequired.length > 0
}

export const SOL_DECIMALS = 9
