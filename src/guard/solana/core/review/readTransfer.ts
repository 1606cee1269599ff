import { readU32, readU64 } from '#core/chains/solana/instructionData.ts'
import { SYSTEM_PROGRAM_ID, isTokenProgram } from '#core/chains/solana/programIds.ts'
import { SYSTEM, TOKEN } from '#guard/solana/core/instructionTags.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import { type ParsedInstruction, type ReviewedInstruction, infoField } from './reviewedInstruction.ts'

export interface SolanaTransfer {
  readonly from: string | undefined
  /** Whose signature moves it: a wallet's, or a program's for an address of its own. */
  readonly by: string | undefined
  /** Missing for burned tokens. */
  readonly to: string | undefined
  /** Lamports or a token's base units. */
  readonly amount: bigint
}

export function readTransfer({ programId, accounts, data, parsed }: ReviewedInstruction) {
  if (parsed) return parsedTransfer(parsed)
  return attempt(() => {
    if (programId === SYSTEM_PROGRAM_ID) return systemTransfer(accounts, data)
    return isTokenProgram(programId) ? tokenTransfer(accounts, data) : undefined
  })
}

function systemTransfer(
  [from, ...others]: ReviewedInstruction['accounts'],
  data: Uint8Array,
): SolanaTransfer | undefined {
  switch (readU32(data, 0)) {
    case SYSTEM.transfer:
    case SYSTEM.createAccount:
      return { from, by: from, to: others[0], amount: readU64(data, 4) }
    case SYSTEM.transferWithSeed:
      return { from, by: others[0], to: others[1], amount: readU64(data, 4) }
    case SYSTEM.createAccountWithSeed:
      // The base key and the seed, with its length, stand before the lamports.
      return { from, by: from, to: others[0], amount: readU64(data, 44 + Number(readU64(data, 36))) }
    default:
      return undefined
  }
}

function tokenTransfer(
  [from, second, third, fourth]: ReviewedInstruction['accounts'],
  data: Uint8Array,
): SolanaTransfer | undefined {
  switch (data[0]) {
    case TOKEN.transfer:
      return { from, by: third, to: second, amount: readU64(data, 1) }
    case TOKEN.transferChecked:
      return { from, by: fourth, to: third, amount: readU64(data, 1) }
    case TOKEN.transferFee:
      return data[1] === 1 ? { from, by: fourth, to: third, amount: readU64(data, 2) } : undefined
    case TOKEN.burn:
    case TOKEN.burnChecked:
      return { from, by: third, to: undefined, amount: readU64(data, 1) }
    default:
      return undefined
  }
}

function parsedTransfer(parsed: ParsedInstruction): SolanaTransfer | undefined {
  const { lamports, amount, tokenAmount } = parsed.info
  const raw = lamports ?? amount ?? asRecord(tokenAmount)['amount']
  const units = attempt(() => BigInt(raw as string | number | bigint))
  if (units === undefined || !/^(transfer|burn|createAccount)/.test(parsed.type)) return undefined
  const from = infoField(parsed, 'source', 'account')
  const by = infoField(parsed, 'authority', 'multisigAuthority') ?? from
  return { from, by, to: infoField(parsed, 'destination', 'newAccount'), amount: units }
}
