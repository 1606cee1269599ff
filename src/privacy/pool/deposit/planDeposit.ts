import { UserError } from '#lib/UserError.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

/** In base units of the deposited token. */
export interface DepositPlan {
  /** What the pool takes. */
  readonly send: bigint
  /** What it credits. */
  readonly credited: bigint
  readonly depositFee: bigint
  /** Put on top, so that the amount can later be withdrawn whole. */
  readonly prepaidWithdrawalFee: bigint
}

export interface PoolFees {
  readonly depositBps: number
  readonly withdrawalBps: number
}

const WHOLE = 10_000n
const MOST_BPS = 300

export function planDeposit(
  amount: bigint,
  { depositBps, withdrawalBps }: PoolFees,
  prepay: boolean,
): DepositPlan {
  if (amount <= 0n) throw new UserError(t('amountZero'))
  for (const bps of [depositBps, withdrawalBps])
    if (!Number.isInteger(bps) || bps < 0 || bps >= Number(WHOLE)) throw new UserError(t('feeRange'))
  if (depositBps > MOST_BPS || withdrawalBps > MOST_BPS) throw new UserError(t('feeHigh'))
  const credited = prepay ? grossUp(amount, withdrawalBps) : amount
  const send = grossUp(credited, depositBps)
  return {
    send,
    credited,
    depositFee: (send * BigInt(depositBps)) / WHOLE,
    prepaidWithdrawalFee: credited - amount,
  }
}

/** The least from which `net` is left after the fee, which is cut to a whole unit. */
function grossUp(net: bigint, bps: number): bigint {
  return ((net - 1n) * WHOLE) / (WHOLE - BigInt(bps)) + 1n
}
