// All amounts are yocto.

import { getNearStakingPools } from '#chains/near/fastNear.ts'
import { nearViewCall } from '#chains/near/nearViewCall.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { near } from '#config/deployment/near.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import { functionCall } from '#core/chains/near/nearActions.ts'
import { TERA_GAS } from '#core/chains/near/nearCosts.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asNumber, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { writeLocalList } from '#lib/localList.ts'
import { report, unsent } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { type NearSigner, sendNearCall } from '#near/sendNearCall.ts'

import { keepStake } from './keepStake.ts'
import { isStakingPoolId, savedStakingPools } from './stakingPools.ts'
import { stakeT as t } from './texts.ts'

export interface StakePosition {
  readonly poolId: string
  readonly staked: bigint
  readonly unstaked: bigint
  readonly canWithdraw: boolean
}

export interface StakingPoolInfo {
  /** The validator's commission. */
  readonly feePct: number | undefined
  readonly paused: boolean
  readonly whitelisted: boolean
}

export const POOL_GAS = 125n * TERA_GAS
/** Pools leave a few yocto behind when they round shares. */
export const DUST = 10n ** 18n
const MOST_SAVED = 50

/** The largest first. `isComplete` is false when the indexer or a pool didn't answer. */
export async function readMyStakes(
  accountId: string,
  fetch?: Fetch,
): Promise<{ positions: StakePosition[]; isComplete: boolean }> {
  const indexed = await getNearStakingPools(accountId, fetch).catch(() => undefined)
  const poolIds = [...new Set([...(indexed ?? []), ...savedStakingPools(accountId)])].filter(isStakingPoolId)
  const reads = await Promise.all(
    poolIds.map((id) => readPosition(accountId, id, fetch).catch(() => undefined)),
  )
  const positions = reads
    .filter((position) => position !== undefined)
    .filter(({ staked, unstaked }) => staked >= DUST || unstaked >= DUST)
    .toSorted((a, b) => Number(b.staked - a.staked))
  return { positions, isComplete: indexed !== undefined && !reads.includes(undefined) }
}

async function readPosition(
  accountId: string,
  poolId: string,
  fetch: Fetch | undefined,
): Promise<StakePosition> {
  const account = asRecord(await nearViewCall(poolId, 'get_account', { account_id: accountId }, fetch))
  return {
    poolId,
    staked: asUnits(account['staked_balance']) ?? 0n,
    unstaked: asUnits(account['unstaked_balance']) ?? 0n,
    canWithdraw: account['can_withdraw'] === true,
  }
}

/** Throws when the whitelist can't be read: silence is not "not whitelisted". */
export async function readPoolInfo(poolId: string, fetch?: Fetch): Promise<StakingPoolInfo> {
  const view = (method: string) => nearViewCall(poolId, method, {}, fetch).catch(() => undefined)
  const [fraction, paused, whitelisted] = await Promise.all([
    view('get_reward_fee_fraction').then(asRecord),
    view('is_staking_paused'),
    nearViewCall(near.stakingWhitelist, 'is_whitelisted', { staking_pool_account_id: poolId }, fetch),
  ])
  const [top, bottom] = [asNumber(fraction['numerator']) ?? -1, asNumber(fraction['denominator']) ?? 0]
  return {
    feePct: bottom > 0 && top >= 0 ? (100 * top) / bottom : undefined,
    paused: paused === true,
    whitelisted: whitelisted === true,
  }
}

export async function stakeWithValidator(
  signer: NearSigner,
  poolId: string,
  yocto: bigint,
): Promise<NearOutcome> {
  try {
    if (!isStakingPoolId(poolId)) throw new UserError(t('notAPool'))
    report(signer.onProgress, { doing: t('near.checkingValidator') })
    const { whitelisted, paused } = await readPoolInfo(poolId, signer.fetch)
    if (!whitelisted) throw new UserError(t('refuseNotListed', { pool: poolId }))
    if (paused) throw new UserError(t('refusePaused', { pool: poolId }))
  } catch (error) {
    return unsent(error)
  }
  // Ahead of the transaction: a stake whose answer is lost must show too, and an empty position is hidden anyway.
  saveStakingPool(signer.account.nearAddress, poolId)
  return keepStake(signer, yocto, (kept) => call(kept, poolId, 'deposit_and_stake', {}, yocto))
}

export function unstakeFromPool(
  signer: NearSigner,
  poolId: string,
  yocto: bigint | 'all',
): Promise<NearOutcome> {
  return yocto === 'all'
    ? call(signer, poolId, 'unstake_all', {})
    : call(signer, poolId, 'unstake', { amount: String(yocto) })
}

export const withdrawFromPool = (signer: NearSigner, poolId: string): Promise<NearOutcome> =>
  call(signer, poolId, 'withdraw_all', {})

async function call(
  signer: NearSigner,
  poolId: string,
  method: string,
  args: object,
  deposit = 0n,
): Promise<NearOutcome> {
  if (!isStakingPoolId(poolId)) return unsent(new UserError(t('notAPool')))
  return sendNearCall(signer, poolId, [functionCall(method, args, POOL_GAS, deposit)])
}

function saveStakingPool(accountId: string, poolId: string): void {
  const saved = savedStakingPools(accountId)
  if (!saved.includes(poolId))
    attempt(() => writeLocalList(nearKeys.pools + accountId, [...saved, poolId].slice(-MOST_SAVED)))
}
