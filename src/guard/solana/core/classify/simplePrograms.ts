// Anything beyond an instruction's plainest form needs a simulation.

import { readU32, readU64 } from '#core/chains/solana/instructionData.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import {
  ASSOCIATED_TOKEN_PROGRAM_ID,
  COMPUTE_BUDGET_PROGRAM_ID,
  MEMO_PROGRAM_ID,
  MEMO_V1_PROGRAM_ID,
  SYSTEM_PROGRAM_ID,
  TOKEN_2022_PROGRAM_ID,
  TOKEN_PROGRAM_ID,
  WSOL_MINT,
} from '#core/chains/solana/programIds.ts'
import { NATIVE, ownerTokenAccounts } from '#guard/solana/core/guardOptions.ts'
import { SYSTEM, TOKEN } from '#guard/solana/core/instructionTags.ts'
import { readComputeBudget } from '#guard/solana/core/priorityFee.ts'
import { refusal, sentence } from '#guard/solana/core/sentences.ts'

import {
  IdlDecodeError,
  type InstructionReader,
  type ReadContext,
  SOL_DECIMALS,
  type SolanaDebit,
  accountAt,
} from './classification.ts'

const TOKEN_ACCOUNT_RENT_LAMPORTS = 2_100_000n

type SimpleReader = (
  accounts: readonly string[],
  data: Uint8Array,
  context: ReadContext,
) => SolanaDebit | undefined

export const SIMPLE_SOLANA_PROGRAMS: ReadonlyMap<string, InstructionReader> = new Map([
  [SYSTEM_PROGRAM_ID, simple(readSystem)],
  [COMPUTE_BUDGET_PROGRAM_ID, simple((_, data) => void readComputeBudget(data))],
  [MEMO_V1_PROGRAM_ID, simple(() => undefined)],
  [MEMO_PROGRAM_ID, simple(() => undefined)],
  [ASSOCIATED_TOKEN_PROGRAM_ID, simple(readAssociatedToken)],
  [TOKEN_PROGRAM_ID, simple(readToken)],
  [TOKEN_2022_PROGRAM_ID, simple(readToken)],
])

function simple(read: SimpleReader): InstructionReader {
  return (instruction, context) => {
    const accounts = instruction.accounts.map((_, at) =>
      accountAt(instruction, at, 'an account of a simple instruction'),
    )
    return read(accounts, instruction.data, context)
  }
}

function readSystem(accounts: readonly string[], data: Uint8Array, { owner }: ReadContext): SolanaDebit {
  if (data.length !== 12 || readU32(data, 0) !== SYSTEM.transfer || accounts.length !== 2)
    throw new IdlDecodeError('System instruction other than Transfer')
  const [from, to = ''] = accounts
  if (from !== owner) throw new IdlDecodeError('System Transfer not from the wallet')
  const kind = to === associatedTokenAddress(owner, WSOL_MINT) ? 'wrap' : 'sol'
  const label = sentence(`debit.${kind}`)
  return {
    mint: NATIVE,
    amount: readU64(data, 4),
    exact: true,
    from,
    to,
    decimals: SOL_DECIMALS,
    label,
    kind,
  }
}

function readAssociatedToken(
  accounts: readonly string[],
  data: Uint8Array,
  { owner }: ReadContext,
): SolanaDebit | undefined {
  if (data.length > 1 || (data[0] ?? 0) > 1) throw new IdlDecodeError('ATA instruction other than Create')
  if (accounts.length !== 6) throw new IdlDecodeError('ATA Create with an unexpected account list')
  const [payer, to = ''] = accounts
  if (payer !== owner) return undefined
  return {
    mint: NATIVE,
    amount: TOKEN_ACCOUNT_RENT_LAMPORTS,
    exact: false,
    from: owner,
    to,
    decimals: SOL_DECIMALS,
    label: sentence('debit.rent'),
    kind: 'rent',
  }
}

function readToken(
  accounts: readonly string[],
  data: Uint8Array,
  context: ReadContext,
): SolanaDebit | undefined {
  const { owner } = context
  const is = (tag: number, dataLength: number, accountCount: number) =>
    data[0] === tag && data.length === dataLength && accounts.length === accountCount
  const transfer = (from: string, to: string) =>
    ({
      amount: readU64(data, 1),
      exact: true,
      from,
      to,
      label: sentence('debit.token'),
      kind: 'transfer',
    }) as const

  if (is(TOKEN.syncNative, 1, 1) || is(TOKEN.revoke, 1, 2)) return undefined
  if (is(TOKEN.closeAccount, 1, 3)) {
    if (accounts[1] !== owner) throw refusal('why.closesToOther')
    return undefined
  }
  if (is(TOKEN.transfer, 9, 3)) {
    const [from = '', to = '', authority] = accounts
    if (authority !== owner) throw new IdlDecodeError('token Transfer not signed by the wallet')
    return { ...transfer(from, to), mint: mintOfSource(from, context) }
  }
  if (is(TOKEN.transferChecked, 10, 4)) {
    const [from = '', mint, to = '', authority] = accounts
    if (authority !== owner) throw new IdlDecodeError('token TransferChecked not signed by the wallet')
    return { ...transfer(from, to), mint, decimals: data[9] ?? 0 }
  }
  throw new IdlDecodeError('token instruction outside the simple set')
}

/** A plain Transfer doesn't name its mint, but the source's address may give it away. */
function mintOfSource(source: string, { owner, input }: ReadContext): string | undefined {
  if (source === associatedTokenAddress(owner, WSOL_MINT)) return NATIVE
  if (!input || input.mint === NATIVE) return undefined
  return ownerTokenAccounts(owner, input.mint).includes(source) ? input.mint : undefined
}
