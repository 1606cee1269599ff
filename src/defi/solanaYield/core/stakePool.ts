// The SPL stake pool that Jito runs.

import { jito } from '#config/deployment/solanaYield.ts'
import { instruction, payer, signer, writable } from '#core/chains/solana/instruction.ts'
import { STAKE_PROGRAM_ID, SYSTEM_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { solanaAddressBytes } from '#core/chains/solana/solanaAddress.ts'

import { AccountReader } from './AccountReader.ts'
import { derive, SYSVARS, tagged, type TokenAccount } from './instructions.ts'

export type StakePool = ReturnType<typeof decodeStakePool>

export function decodeStakePool(data: Uint8Array) {
  const reader = new AccountReader(data)
  if (reader.u8() !== 1) throw new Error('not a StakePool account')
  const key = () => reader.pubkey()
  const fee = () => ({ divisor: reader.u64(), dividend: reader.u64() })
  const fixed = {
    reserveStake: reader.seek(130).pubkey(),
    poolMint: key(),
    managerFeeAccount: key(),
    tokenProgram: key(),
    totalLamports: reader.u64(),
    poolTokenSupply: reader.u64(),
  }
  // The next epoch's fee, two preferred validators, the fees for stake accounts with a future one, and their referral fee.
  reader.seek(346).optional(fee)
  reader.optional(key)
  reader.optional(key)
  reader.skip(32).optional(fee)
  const solDepositAuthority = reader.skip(1).optional(key)
  const solDepositFee = fee()
  const solWithdrawAuthority = reader.skip(1).optional(key)
  return { ...fixed, solDepositAuthority, solDepositFee, solWithdrawAuthority, solWithdrawalFee: fee() }
}

const applyStakePoolFee = ({ divisor, dividend }: StakePool['solDepositFee'], amount: bigint) =>
  divisor === 0n ? 0n : (amount * dividend) / divisor

/** SOL for one JitoSOL. */
export const jitoRate = ({ totalLamports, poolTokenSupply }: StakePool): number =>
  poolTokenSupply === 0n ? 1 : Number(totalLamports) / Number(poolTokenSupply)

export function jitoDepositPreview(
  { totalLamports, poolTokenSupply, solDepositFee }: StakePool,
  lamports: bigint,
) {
  const minted = totalLamports === 0n ? lamports : (lamports * poolTokenSupply) / totalLamports
  const fee = applyStakePoolFee(solDepositFee, minted)
  return { poolTokens: minted - fee, fee }
}

export function jitoWithdrawPreview(
  { totalLamports, poolTokenSupply, solWithdrawalFee }: StakePool,
  poolTokens: bigint,
) {
  const feePoolTokens = applyStakePoolFee(solWithdrawalFee, poolTokens)
  const lamports =
    poolTokenSupply === 0n ? 0n : ((poolTokens - feePoolTokens) * totalLamports) / poolTokenSupply
  return { lamports, feePoolTokens }
}

const jitoWithdrawAuthority = () => derive(jito.program, solanaAddressBytes(jito.pool), 'withdraw')

export function depositSolIx(pool: StakePool, { owner, ata }: TokenAccount, lamports: bigint) {
  return instruction(jito.program, tagged(14).u64(lamports), [
    writable(jito.pool),
    jitoWithdrawAuthority(),
    writable(pool.reserveStake),
    payer(owner),
    writable(ata),
    writable(pool.managerFeeAccount),
    writable(ata), // as its own referrer
    writable(pool.poolMint),
    SYSTEM_PROGRAM_ID,
    pool.tokenProgram,
    ...(pool.solDepositAuthority ? [signer(pool.solDepositAuthority)] : []),
  ])
}

export function withdrawSolIx(pool: StakePool, { owner, ata }: TokenAccount, poolTokens: bigint) {
  return instruction(jito.program, tagged(16).u64(poolTokens), [
    writable(jito.pool),
    jitoWithdrawAuthority(),
    signer(owner),
    writable(ata),
    writable(pool.reserveStake),
    writable(owner),
    writable(pool.managerFeeAccount),
    writable(pool.poolMint),
    SYSVARS.clock,
    SYSVARS.stakeHistory,
    STAKE_PROGRAM_ID,
    pool.tokenProgram,
    ...(pool.solWithdrawAuthority ? [signer(pool.solWithdrawAuthority)] : []),
  ])
}
