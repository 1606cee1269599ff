import { asList, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'

/** What could not be resolved is undefined. */
export interface ReviewedInstruction {
  readonly programId: string | undefined
  readonly accounts: readonly (string | undefined)[]
  readonly data: Uint8Array
  /** Nodes report inner instructions of programs they know in this form, without accounts or data. */
  readonly parsed?: ParsedInstruction
}

export interface ParsedInstruction {
  readonly type: string
  readonly info: Readonly<Record<string, unknown>>
}

/** An inner instruction in any of the three forms that nodes use: parsed, with addresses, or with indexes. */
export function readInnerInstruction(value: unknown, accountKeys: readonly string[]): ReviewedInstruction {
  const { programId, programIdIndex, accounts, data, parsed } = asRecord(value)
  const resolve = (account: unknown) => {
    if (typeof account === 'number') return accountKeys[account]
    return typeof account === 'string' ? account : undefined
  }
  const { type, info } = asRecord(parsed)
  return {
    programId: resolve(programId ?? programIdIndex),
    accounts: asList(accounts).map(resolve),
    data: (typeof data === 'string' ? attempt(() => base58ToBytes(data)) : undefined) ?? new Uint8Array(),
    ...(typeof type === 'string' && { parsed: { type, info: asRecord(info) } }),
  }
}

export function infoField({ info }: ParsedInstruction, ...names: readonly string[]): string | undefined {
  return names.map((name) => info[name]).find((value) => typeof value === 'string')
}
