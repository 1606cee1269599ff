// All amounts are yocto.

import { getNearFtBalance } from '#chains/near/nearTokenReads.ts'
import { nearViewCall } from '#chains/near/nearViewCall.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { near } from '#config/deployment/near.ts'
import { functionCall } from '#core/chains/near/nearActions.ts'
import { NEAR_YOCTO, TERA_GAS } from '#core/chains/near/nearCosts.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { lessBps } from '#lib/amounts/bps.ts'
import { asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { type NearSigner, sendNearCall } from '#near/sendNearCall.ts'

import { keepStake } from './keepStake.ts'

export interface MetaPoolState {
  /** What one whole stNEAR is worth. */
  readonly stNearPrice: bigint
  readonly stNear: bigint
  /** NEAR in a delayed unstake. */
  readonly unstakedWaiting: bigint
  readonly canWithdraw: boolean
  readonly liquidUnstakeFeeBps: number
}

export const META_POOL_GAS = 50n * TERA_GAS
const USUAL_FEE_BPS = 30n

export async function readMetaPool(accountId: string, fetch?: Fetch): Promise<MetaPoolState> {
  const [state, record, balance] = await Promise.all([
    nearViewCall(near.metaPool, 'get_contract_state', {}, fetch).then(asRecord),
    nearViewCall(near.metaPool, 'get_account_info', { account_id: accountId }, fetch).then(asRecord, () =>
      asRecord(null),
    ),
    getNearFtBalance(near.metaPool, accountId, fetch).catch(() => undefined),
  ])
  const stNearPrice = asUnits(state['st_near_price'])
  const stNear = asUnits(record['st_near']) ?? balance
  const feeBps = asUnits(state['nslp_current_discount_basis_points']) ?? USUAL_FEE_BPS
  // Without these, an instant unstake would ask for no minimum at all.
  if (!stNearPrice || stNear === undefined || feeBps >= 10_000n)
    throw new TypeError('Meta Pool: unreadable state')
  return {
    stNearPrice,
    stNear,
    unstakedWaiting: asUnits(record['unstaked']) ?? 0n,
    canWithdraw: record['can_withdraw'] === true,
    liquidUnstakeFeeBps: Number(feeBps),
  }
}

export const nearValueOf = (stNear: bigint, { stNearPrice }: MetaPoolState): bigint =>
  (stNear * stNearPrice) / NEAR_YOCTO

export const instantEstimate = (stNear: bigint, state: MetaPoolState): bigint =>
  lessBps(nearValueOf(stNear, state), state.liquidUnstakeFeeBps)

export const metaPoolStake = (signer: NearSigner, yocto: bigint): Promise<NearOutcome> =>
  keepStake(signer, yocto, (kept) => call(kept, 'deposit_and_stake', {}, yocto))

/** The delayed way, without a fee. The contract takes the amount in NEAR. */
export const metaPoolUnstake = (
  signer: NearSigner,
  stNear: bigint,
  state: MetaPoolState,
): Promise<NearOutcome> => call(signer, 'unstake', { amount: String(nearValueOf(stNear, state)) })

/** Reverts unless it pays 99.5 % of the estimate. */
export function metaPoolLiquidUnstake(
  signer: NearSigner,
  stNear: bigint,
  state: MetaPoolState,
): Promise<NearOutcome> {
  const least = (instantEstimate(stNear, state) * 995n) / 1000n
  return call(signer, 'liquid_unstake', { st_near_to_burn: String(stNear), min_expected_near: String(least) })
}

export const metaPoolWithdraw = (signer: NearSigner): Promise<NearOutcome> =>
  call(signer, 'withdraw_unstaked', {})

function call(signer: NearSigner, method: string, args: object, deposit = 0n): Promise<NearOutcome> {
  return sendNearCall(signer, near.metaPool, [functionCall(method, args, META_POOL_GAS, deposit)])
}
