import type { ParsedSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'

import { GuardRefusal } from './GuardRefusal.ts'

/** An instruction as far as its message alone tells: an account behind a lookup table is undefined. */
export interface StaticInstruction {
  readonly programId: string
  readonly accounts: readonly (string | undefined)[]
  readonly data: Uint8Array
}

/** The top-level instructions, one by one. Refuses on reaching a program that only a lookup table names. */
export function* staticInstructions({
  staticKeys,
  instructions,
}: ParsedSolanaMessage): Generator<StaticInstruction> {
  for (const { programIdIndex, accountIndexes, data } of instructions) {
    const programId = staticKeys[programIdIndex]
    if (programId === undefined) throw new GuardRefusal('hiddenProgram')
    yield { programId, accounts: accountIndexes.map((index) => staticKeys[index]), data }
  }
}
