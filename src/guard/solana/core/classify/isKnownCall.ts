import { jito, kamino, marginfi } from '#config/deployment/solanaYield.ts'
import { readU64 } from '#core/chains/solana/instructionData.ts'
import { jupiterRouteLayout } from '#core/chains/solana/jupiterRouteLayout.ts'
import {
  JUPITER_V6_PROGRAM_ID,
  LOOKUP_TABLE_PROGRAM_ID,
  STAKE_PROGRAM_ID,
} from '#core/chains/solana/programIds.ts'
import type { StaticInstruction } from '#guard/solana/core/staticInstructions.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { decodeJupiterRoute } from './jupiterRoute.ts'
import { KNOWN_SOLANA_PROGRAMS, RAYDIUM_AMM_V4 } from './knownPrograms.ts'
import { SIMPLE_SOLANA_PROGRAMS } from './simplePrograms.ts'

/** Whose money lies in the wallet's own accounts. */
const OTHERS: readonly string[] = [STAKE_PROGRAM_ID, LOOKUP_TABLE_PROGRAM_ID, jito.program]

/** Of the markets that the wallet lends at. Some of their other calls hand over the whole account there, which no preview shows. */
const LENDING_CALLS: ReadonlyMap<string, readonly string[]> = new Map([
  [
    kamino.program,
    [
      '75a9b045c5170fa2', // init_user_metadata
      'fb0ae74c1b0b9f60', // init_obligation
      '883f0fbad398a8a4', // init_obligation_farms_for_reserve
      'd8e0bf1bcc9766af', // deposit_reserve_liquidity_and_obligation_collateral_v2
      'eb34779895c51407', // withdraw_obligation_collateral_and_redeem_reserve_collateral_v2
      'a1808ff5abc7c206', // borrow_obligation_liquidity_v2
      '74aed54cb435d290', // repay_obligation_liquidity_v2
    ],
  ],
  [
    marginfi.program,
    [
      '2b4e3dff9434f99a', // marginfi_account_initialize
      '57b15b50da77f51f', // marginfi_account_initialize_pda
      'ab5eeb675240d48c', // lending_account_deposit
      '24484a13d2d2c0c0', // lending_account_withdraw
      '047e74353005d41f', // lending_account_borrow
      '4fd1acb1de33ad97', // lending_account_repay
    ],
  ],
])

/** Of pools. Their first amount is the input, unless the byte at this place says that it is the output. */
const SWAPS: Readonly<Record<string, number>> = {
  f8c69e91e17587c8: 40, // swap
  '2b04ed0b1ac91e62': 40, // swap_v2
  c360ed6c44a2dbe6: 24, // two_hop_swap
  ba8fd11dfe02c275: 24, // two_hop_swap_v2
  '8fbe5adac41e33de': 24, // swap_base_input
}
/** Raydium's oldest pools: swap_base_in, swap_base_out, and version 2 of both. */
const RAYDIUM_SWAPS: readonly (number | undefined)[] = [9, 11, 16, 17]

/** What a call moved in the preview. */
interface Moved {
  readonly took: bigint
  readonly came: bigint
}

/**
 * Whether a program takes no more in a block than about what it took in the preview, and brings no less, since its bytes allow
 * nothing else. A site can make a pool of its own, and change the price right before a trade that names no limit.
 */
export function isKnownCall(instruction: StaticInstruction, owner: string, { took, came }: Moved): boolean {
  const { programId, data } = instruction
  // The older routes of Jupiter through an exchange that is newer than this version can't be read.
  if (programId === JUPITER_V6_PROGRAM_ID && !decodeJupiterRoute(data))
    return jupiterRouteLayout(data) !== undefined
  if (KNOWN_SOLANA_PROGRAMS.has(programId)) {
    const limits = took === 0n ? { most: 0n, least: came } : attempt(() => limitsOf(instruction, owner))
    return limits !== undefined && 2n * limits.most <= 3n * took && 2n * came <= 3n * limits.least
  }
  return (
    SIMPLE_SOLANA_PROGRAMS.has(programId) ||
    OTHERS.includes(programId) ||
    LENDING_CALLS.get(programId)?.includes(callOf(data)) === true
  )
}

const callOf = (data: Uint8Array) => bytesToHex(data.subarray(0, 8))

/** The most that a trade costs, and the least that it brings. */
function limitsOf(instruction: StaticInstruction, owner: string) {
  const { programId, data } = instruction
  const read = KNOWN_SOLANA_PROGRAMS.get(programId)?.read
  if (read) {
    const debit = read(instruction, { owner, mints: [], acceptsAnyPrice: () => undefined })
    return debit && { most: debit.amount, least: debit.gets?.atLeast ?? 0n }
  }
  const inAndOut = (at: number) => ({ most: readU64(data, at), least: readU64(data, at + 8) })
  if (programId === RAYDIUM_AMM_V4) return RAYDIUM_SWAPS.includes(data[0]) ? inAndOut(1) : undefined
  const flag = SWAPS[callOf(data)]
  return flag === undefined || data[flag] === 0 ? undefined : inAndOut(8)
}
