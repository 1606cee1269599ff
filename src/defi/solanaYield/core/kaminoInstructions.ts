/*
 * Derives the Kamino addresses of an owner and builds the instructions that refresh, open and move
 * a lending position. The program knows accounts by their place in the list, so their order is
 * fixed and an absent optional one is filled in, not dropped. initObligationIx names the metadata
 * account that initUserMetadataIx creates, and the farm and move instructions name the obligation,
 * which sets the order in which a new owner's accounts are opened.
 */
import { kamino } from '#config/deployment/solanaYield.ts'
import { instruction, payer, signer, writable } from '#core/chains/solana/instruction.ts'
import { SYSTEM_PROGRAM_ID, TOKEN_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { solanaAddressBytes as key } from '#core/chains/solana/solanaAddress.ts'

import { anchorDiscriminator, derive, SYSVARS, type TokenAccount } from './instructions.ts'
import type { KaminoReserve } from './kaminoAccounts.ts'

/** Anchor takes the program's own id for an optional account that is left out. */
const ABSENT = kamino.program
/**
 * The system program's id is 32 zero bytes, so it doubles as the empty key.
 */
const DEFAULT_KEY = SYSTEM_PROGRAM_ID

/**
 * The two zero bytes are the same values that initObligationIx sends as arguments. Changing them
 * in one place only would name an account that the program doesn't derive.
 */
export const kaminoObligationAddress = (owner: string) =>
  derive(
    kamino.program,
    Uint8Array.of(0),
    Uint8Array.of(0),
    ...[owner, kamino.market, DEFAULT_KEY, DEFAULT_KEY].map(key),
  )
export const kaminoUserMetadataAddress = (owner: string) => derive(kamino.program, 'user_meta', key(owner))
/**
 * Keyed by the obligation, not by the wallet: it is the obligation that takes part in the farm.
 */
export const kaminoFarmUserState = (farm: string, obligation: string) =>
  derive(kamino.farms, 'user', key(farm), key(obligation))
const kaminoMarketAuthority = (market: string) => derive(kamino.program, 'lma', key(market))

/**
 * Each missing oracle still takes its place, or those after it would move up and be read as
 * another kind.
 */
export const refreshReserveIx = ({ address, lendingMarket, oracles }: KaminoReserve) =>
  instruction(kamino.program, anchorDiscriminator('refresh_reserve'), [
    writable(address),
    lendingMarket,
    ...oracles.map((oracle) => oracle ?? ABSENT),
  ])

/**
 * The reserves are appended just as the caller orders them; nothing is sorted or removed here.
 */
export const refreshObligationIx = (obligation: string, reserves: readonly string[]) =>
  instruction(kamino.program, anchorDiscriminator('refresh_obligation'), [
    kamino.market,
    writable(obligation),
    ...reserves,
  ])

/**
 * The wallet appears twice because owner and fee payer are separate accounts of the instruction.
 */
export const initUserMetadataIx = (owner: string) =>
  instruction(kamino.program, anchorDiscriminator('init_user_metadata').bytes(key(DEFAULT_KEY)), [
    signer(owner),
    payer(owner),
    writable(kaminoUserMetadataAddress(owner)),
    ABSENT,
    SYSVARS.rent,
    SYSTEM_PROGRAM_ID,
  ])

export const initObligationIx = (owner: string) =>
  instruction(kamino.program, anchorDiscriminator('init_obligation').u8(0).u8(0), [
    signer(owner),
    payer(owner),
    writable(kaminoObligationAddress(owner)),
    kamino.market,
    DEFAULT_KEY,
    DEFAULT_KEY,
    kaminoUserMetadataAddress(owner),
    SYSVARS.rent,
    SYSTEM_PROGRAM_ID,
  ])

export function initObligationFarmIx(owner: string, { address, lendingMarket }: KaminoReserve, farm: string) {
  const obligation = kaminoObligationAddress(owner)
  return instruction(kamino.program, anchorDiscriminator('init_obligation_farms_for_reserve').u8(0), [
    payer(owner),
    owner,
    writable(obligation),
    kaminoMarketAuthority(lendingMarket),
    writable(address),
    writable(farm),
    writable(kaminoFarmUserState(farm, obligation)),
    lendingMarket,
    kamino.farms,
    SYSVARS.rent,
    SYSTEM_PROGRAM_ID,
  ])
}

/**
 * These names are hashed into the discriminator, so a changed letter would call a different
 * instruction or none.
 */
const MOVES = {
  deposit: 'deposit_reserve_liquidity_and_obligation_collateral_v2',
  withdraw: 'withdraw_obligation_collateral_and_redeem_reserve_collateral_v2',
}

/** A deposit counts liquidity, a withdrawal collateral. */
export function kaminoMoveIx(
  move: keyof typeof MOVES,
  reserve: KaminoReserve,
  { owner, ata }: TokenAccount,
  amount: bigint,
) {
  // A reserve without a farm leaves `farm` undefined, and both farm accounts below then become
  // ABSENT.
  const { lendingMarket, liquiditySupply, collateralSupply, farmCollateral: farm } = reserve
  const obligation = kaminoObligationAddress(owner)
  // The two supply accounts swap places around the collateral mint: a deposit lists the liquidity
  // supply first, a withdrawal the collateral supply.
  const isDeposit = move === 'deposit'
  return instruction(kamino.program, anchorDiscriminator(MOVES[move]).u64(amount), [
    payer(owner),
    writable(obligation),
    lendingMarket,
    kaminoMarketAuthority(lendingMarket),
    writable(reserve.address),
    reserve.liquidityMint,
    writable(isDeposit ? liquiditySupply : collateralSupply),
    writable(reserve.collateralMint),
    writable(isDeposit ? collateralSupply : liquiditySupply),
    writable(ata),
    ABSENT,
    TOKEN_PROGRAM_ID,
    reserve.liquidityTokenProgram,
    SYSVARS.instructions,
    writable(farm ? kaminoFarmUserState(farm, obligation) : ABSENT),
    writable(farm ?? ABSENT),
    kamino.farms,
  ])
}
