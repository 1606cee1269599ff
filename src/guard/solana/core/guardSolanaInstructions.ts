// The first layer: refuses, from the bytes alone, whatever could hand the wallet's assets or authority to someone else
// without showing up as an amount. Programs other than System and the token programs are left to the later layers.

import {
  HARMLESS_TOKEN_TAGS,
  isTransferWithFee,
  readU32,
  readU64,
} from '#core/chains/solana/instructionData.ts'
import { parseSolanaMessage } from '#core/chains/solana/parseSolanaMessage.ts'
import { SYSTEM_PROGRAM_ID, isTokenProgram } from '#core/chains/solana/programIds.ts'

import type { TransactionShape } from './guardOptions.ts'
import { SYSTEM, TOKEN } from './instructionTags.ts'
import { refusal } from './sentences.ts'
import { type StaticInstruction, staticInstructions } from './staticInstructions.ts'

export interface InstructionGuardOptions {
  /** The token accounts that a swap may move tokens out of. */
  readonly allowedTokenSources: readonly string[]
  /** The most that a swap may send through System transfers and account creations. */
  readonly maxLamportsOut?: bigint | undefined
  readonly shape?: TransactionShape | undefined
}

/** Throws a refusal, or the reader's own error for a malformed message. */
export function guardSolanaInstructions(
  message: Uint8Array,
  owner: string,
  { allowedTokenSources, maxLamportsOut, shape }: InstructionGuardOptions,
): void {
  const isSwap = shape !== 'dapp'
  let lamportsOut = 0n
  for (const instruction of staticInstructions(parseSolanaMessage(message))) {
    if (isTokenProgram(instruction.programId))
      guardToken(instruction, owner, isSwap ? allowedTokenSources : 'any')
    else if (instruction.programId === SYSTEM_PROGRAM_ID)
      lamportsOut += guardSystem(instruction, owner, isSwap)
  }
  if (isSwap && maxLamportsOut !== undefined && lamportsOut > maxLamportsOut) throw refusal('why.moreSol')
}

/** Where the authority stands of instructions that take tokens out of the account at position 0. */
const AUTHORITY_POSITION: ReadonlyMap<number, number> = new Map([
  [TOKEN.transfer, 2],
  [TOKEN.transferChecked, 3],
  [TOKEN.burn, 2],
  [TOKEN.burnChecked, 2],
])

function guardToken(
  { accounts, data }: StaticInstruction,
  owner: string,
  sources: readonly string[] | 'any',
): void {
  const [tag] = data
  if (tag === undefined) throw refusal('why.tokenUnreadable')
  if (tag === TOKEN.approve || tag === TOKEN.approveChecked || tag === TOKEN.setAuthority)
    throw refusal('why.delegateAuthority')
  if (tag === TOKEN.closeAccount) {
    if (accounts[1] !== owner) throw refusal('why.closesToOther')
    return
  }
  const authorityAt = isTransferWithFee(data) ? 3 : AUTHORITY_POSITION.get(tag)
  if (authorityAt === undefined) {
    if (accounts.includes(owner) && !HARMLESS_TOKEN_TAGS.has(tag)) throw refusal('why.unknownTokenIx')
    return
  }
  if (sources !== 'any' && accounts[authorityAt] === owner && !sources.some((one) => one === accounts[0]))
    throw refusal('why.movesOtherTokens')
}

function guardSystem({ accounts, data }: StaticInstruction, owner: string, isSwap: boolean): bigint {
  const kind = data.length < 4 ? undefined : readU32(data, 0)
  if (kind === SYSTEM.advanceNonce && accounts[2] !== owner) throw refusal('why.durableNonce')
  if (!accounts.includes(owner)) return 0n
  if (kind === undefined) throw refusal('why.systemUnreadable')
  if (kind === SYSTEM.transfer || kind === SYSTEM.createAccount) {
    if (accounts[0] !== owner) return 0n
    if (data.length < 12) throw refusal('why.systemUnreadable')
    return readU64(data, 4)
  }
  if (kind === SYSTEM.advanceNonce || kind === SYSTEM.upgradeNonce) return 0n
  if (kind === SYSTEM.createAccountWithSeed && !isSwap) return 0n
  throw refusal('why.unexpectedSystem')
}
