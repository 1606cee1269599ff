import { sha256 } from '@noble/hashes/sha2.js'

import type { SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import { instruction, signer, writable } from '#core/chains/solana/instruction.ts'
import { associatedTokenAddress, findProgramAddress } from '#core/chains/solana/programAddress.ts'
import { COMPUTE_BUDGET_PROGRAM_ID, TOKEN_PROGRAM_ID, WSOL_MINT } from '#core/chains/solana/programIds.ts'
import { createAtaIdempotentIx, systemTransferIx } from '#core/chains/solana/transferInstructions.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

export const SYSVARS = {
  clock: 'SysvarC1ock11111111111111111111111111111111',
  stakeHistory: 'SysvarStakeHistory1111111111111111111111111',
  rent: 'SysvarRent111111111111111111111111111111111',
  instructions: 'Sysvar1nstructions1111111111111111111111111',
}

export const tagged = (tag: number) => new ByteWriter('little').u8(tag)

/** The data of an Anchor instruction, up to its arguments. */
export const anchorDiscriminator = (name: string) =>
  new ByteWriter('little').bytes(sha256(utf8ToBytes(`global:${name}`)).subarray(0, 8))

/** A text is a seed in UTF-8. */
export const derive = (program: string, ...seeds: readonly (string | Uint8Array)[]): string =>
  findProgramAddress(
    seeds.map((seed) => (typeof seed === 'string' ? utf8ToBytes(seed) : seed)),
    program,
  ).address

export const computeUnitLimit = (units: number) =>
  instruction(COMPUTE_BUDGET_PROGRAM_ID, tagged(2).u32(units), [])

/** The wallet's associated account for a mint. */
export interface TokenAccount {
  readonly owner: string
  readonly mint: string
  readonly tokenProgram: string
  readonly ata: string
}

export function tokenAccountOf(owner: string, mint: string, tokenProgram = TOKEN_PROGRAM_ID): TokenAccount {
  return { owner, mint, tokenProgram, ata: associatedTokenAddress(owner, mint, tokenProgram) }
}

/**
 * `inner` with a token account that is opened if need be. SOL is wrapped before it (`wrap` lamports); an
 * account that was opened only for that is closed again, which unwraps the rest.
 */
export function withTokenAccount(
  account: TokenAccount & { exists: boolean },
  wrap: bigint,
  inner: readonly SolanaInstruction[],
): SolanaInstruction[] {
  const { owner, ata, exists } = account
  const isSol = account.mint === WSOL_MINT
  const syncNative = instruction(TOKEN_PROGRAM_ID, tagged(17), [writable(ata)])
  const close = instruction(TOKEN_PROGRAM_ID, tagged(9), [writable(ata), writable(owner), signer(owner)])
  return [
    ...(exists ? [] : [createAtaIdempotentIx({ ...account, payer: owner })]),
    ...(isSol && wrap > 0n ? [systemTransferIx(owner, ata, wrap), syncNative] : []),
    ...inner,
    ...(isSol && !exists ? [close] : []),
  ]
}
