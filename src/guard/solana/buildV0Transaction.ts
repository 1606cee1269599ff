import {
  type SolanaAccountMeta,
  type SolanaInstruction,
  compileV0Message,
} from '#core/chains/solana/compileSolanaMessage.ts'
import { parseSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'
import { COMPUTE_BUDGET_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { unsignedWire } from '#core/chains/solana/wireTransaction.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import { COMPUTE_BUDGET } from './core/priorityFee.ts'
import { guardError } from './core/sentences.ts'
import { readLookupTables } from './readLookupTables.ts'

export interface RouteInstruction {
  readonly programId: string
  readonly keys: readonly SolanaAccountMeta[]
  /** Hex, with or without "0x". */
  readonly data: string
}

export interface ComputeBudget {
  readonly computeUnitLimit?: number | undefined
  readonly computeUnitPriceMicroLamports?: number | undefined
}

export async function buildV0Transaction(
  rpcs: readonly string[],
  payer: string,
  instructions: readonly RouteInstruction[],
  lookupTables: readonly string[],
  budget: ComputeBudget = {},
): Promise<string> {
  const all = [
    ...computeBudgetInstructions(budget),
    ...instructions.map((instruction) => ({ ...instruction, data: hexToBytes(instruction.data) })),
  ]
  // A table only saves space, so one that doesn't exist is left out.
  const [tables, latest] = await Promise.all([
    readLookupTables({ rpcs }, lookupTables),
    solanaRpc(rpcs, 'getLatestBlockhash', [{ commitment: 'finalized' }]),
  ])
  const { blockhash } = asRecord(asRecord(latest)['value'])
  if (!blockhash) throw new Error('Solana RPC gave no blockhash')
  const message = compileV0Message(payer, asText(blockhash), all, tables)
  if (parseSolanaMessage(message).numRequiredSigs > 1) throw guardError('sign.moreSigners')
  return bytesToBase64(unsignedWire(message, 1))
}

export function computeBudgetInstructions(budget: ComputeBudget): SolanaInstruction[] {
  const { computeUnitLimit: limit, computeUnitPriceMicroLamports: price } = budget
  const tagged = (tag: number) => new ByteWriter('little').u8(tag)
  return [
    ...(limit === undefined ? [] : [tagged(COMPUTE_BUDGET.unitLimit).u32(limit)]),
    ...(price === undefined ? [] : [tagged(COMPUTE_BUDGET.unitPrice).u64(BigInt(price))]),
  ].map((data) => ({ programId: COMPUTE_BUDGET_PROGRAM_ID, keys: [], data: data.done() }))
}
