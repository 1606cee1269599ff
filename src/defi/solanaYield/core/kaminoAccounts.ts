// Names that end in Sf are scaled by 2^60.

import { SYSTEM_PROGRAM_ID } from '#core/chains/solana/programIds.ts'

import { AccountReader } from './AccountReader.ts'

export type KaminoReserve = ReturnType<typeof decodeKaminoReserve>
export type KaminoObligation = ReturnType<typeof decodeKaminoObligation>

const SCALE = 2n ** 60n
/**
 * Number keeps about 53 bits, which is enough for dollars and ratios. Token amounts are worked out
 * in bigint instead.
 */
const unscaled = (valueSf: bigint) => Number(valueSf) / Number(SCALE)

/** 32 zero bytes stand where there is no account. */
const optionalKey = (key: string) => (key === SYSTEM_PROGRAM_ID ? undefined : key)

export function decodeKaminoReserve(address: string, data: Uint8Array) {
  if (data.length < 8624) throw new Error('not a Reserve account')
  const reader = new AccountReader(data)
  // Moves the one shared reader, so a read that follows without a seek goes on from there: in the
  // rate curve, borrowRateBps lies in the 4 bytes after utilizationBps.
  const at = (offset: number) => reader.seek(offset)
  return {
    address,
    lendingMarket: at(32).pubkey(),
    farmCollateral: optionalKey(at(64).pubkey()),
    liquidityMint: at(128).pubkey(),
    liquiditySupply: at(160).pubkey(),
    availableAmount: at(224).u64(),
    borrowedAmountSf: at(232).u128(),
    /** The protocol's, the referrers' and the referrers' pending ones. */
    feesSf: at(344).u128() + at(360).u128() + at(376).u128(),
    liquidityTokenProgram: at(408).pubkey(),
    collateralMint: at(2560).pubkey(),
    collateralMintTotalSupply: at(2592).u64(),
    collateralSupply: at(2600).pubkey(),
    status: at(4856).u8(),
    hostFixedInterestRateBps: at(4858).u16(),
    protocolTakeRatePct: at(4870).u8(),
    borrowRateCurve: Array.from({ length: 11 }, (_, point) => ({
      utilizationBps: at(4920 + 8 * point).u32(),
      borrowRateBps: reader.u32(),
    })),
    /** Pyth, Switchboard's price and its average, Scope: the order in which a refresh takes them. */
    oracles: [5224, 5160, 5192, 5112].map((offset) => optionalKey(at(offset).pubkey())),
  }
}

export function decodeKaminoObligation(address: string, data: Uint8Array) {
  if (data.length < 3344) throw new Error('not an Obligation account')
  const reader = new AccountReader(data)
  const at = (offset: number) => reader.seek(offset)
  // Gives the start offsets of the slots in use: deposits are looked for at 96, 232, 368 and so
  // on. A slot whose reserve key is all zeros is empty and drops out, so a place in the result
  // isn't a slot number.
  const slots = (first: number, width: number, length: number) =>
    Array.from({ length }, (_, slot) => first + width * slot).filter((start) =>
      optionalKey(at(start).pubkey()),
    )
  return {
    address,
    deposits: slots(96, 136, 8).map((start) => ({
      reserve: at(start).pubkey(),
      depositedAmount: at(start + 32).u64(),
      marketValueUsd: unscaled(at(start + 40).u128()),
    })),
    borrows: slots(1208, 200, 5).map((start) => ({
      reserve: at(start).pubkey(),
      marketValueUsd: unscaled(at(start + 104).u128()),
    })),
    depositedValueUsd: unscaled(at(1192).u128()),
    borrowedValueUsd: unscaled(at(2224).u128()),
  }
}

function kaminoTotalLiquidity({ availableAmount, borrowedAmountSf, feesSf }: KaminoReserve): bigint {
  // Free tokens plus those lent out, less fees, all at the 2^60 scale so that rounding down
  // happens once, at the end. With 100 free, 50 borrowed and 1 in fees, the total is 149. A
  // negative sum counts as 0.
  const totalSf = availableAmount * SCALE + borrowedAmountSf - feesSf
  return totalSf < 0n ? 0n : totalSf / SCALE
}

export function collateralToLiquidity(reserve: KaminoReserve, collateral: bigint): bigint {
  // Liquidity per collateral token is total / supply, rounded down: at 1100 to 1000, 10 collateral
  // are 11 liquidity. While either is 0 there is no ratio, and one counts as one.
  const [total, supply] = [kaminoTotalLiquidity(reserve), reserve.collateralMintTotalSupply]
  return total === 0n || supply === 0n ? collateral : (collateral * total) / supply
}

/** Rounded up, so that a withdrawal brings no less than was asked. */
export function liquidityToCollateral(reserve: KaminoReserve, liquidity: bigint): bigint {
  // Adding total − 1 before dividing rounds up: at 1100 to 1000, 10 liquidity need 9.09 collateral
  // and get 10, which are worth 11.
  const [total, supply] = [kaminoTotalLiquidity(reserve), reserve.collateralMintTotalSupply]
  return total === 0n || supply === 0n ? liquidity : (liquidity * supply + total - 1n) / total
}

function kaminoUtilization({ availableAmount, borrowedAmountSf }: KaminoReserve): number {
  const borrowed = unscaled(borrowedAmountSf)
  // With nothing borrowed the answer is 0, which also avoids 0 / 0 in an empty reserve.
  return borrowed > 0 ? borrowed / (Number(availableAmount) + borrowed) : 0
}

/** The yearly rate, between the points of the reserve's curve. */
export function kaminoBorrowRate(
  { borrowRateCurve: [first, ...later], hostFixedInterestRateBps }: KaminoReserve,
  utilization: number,
): number {
  if (!first) return 0
  // The curve is in basis points, so the utilization is rounded to them and held between 0 and
  // 10,000.
  const bps = Math.min(10_000, Math.max(0, Math.round(utilization * 10_000)))
  const withHost = (rateBps: number) => (rateBps + hostFixedInterestRateBps) / 10_000
  let previous = first
  for (const point of later) {
    if (point.utilizationBps >= bps) {
      const span = point.utilizationBps - previous.utilizationBps
      // At 9000, between points (8000, 1000) and (10000, 5000), the share is 0.5 and the rate 3000
      // before the host's part. A span of 0 can only arise between the first two points and would
      // divide by zero.
      const share = span === 0 ? 1 : (bps - previous.utilizationBps) / span
      return withHost(previous.borrowRateBps + share * (point.borrowRateBps - previous.borrowRateBps))
    }
    previous = point
  }
  // Beyond the last point the rate stays flat.
  return withHost(previous.borrowRateBps)
}

export function kaminoSupplyApy(reserve: KaminoReserve): number {
  const utilization = kaminoUtilization(reserve)
  // Suppliers earn the borrow rate on the lent share, less the protocol's cut, compounded
  // continuously: 0.1 × 0.8 × (1 − 0.2) = 0.064 gives about 6.61 %.
  return Math.expm1(
    kaminoBorrowRate(reserve, utilization) * utilization * (1 - reserve.protocolTakeRatePct / 100),
  )
}
