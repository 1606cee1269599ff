// All accounts share one withdrawal capacity in dollars, which refills over time.
import { readContract } from 'viem/actions'

import type { Hex } from '#lib/encoding/hex.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { UserError } from '#lib/UserError.ts'
import { KURU2_LIMITER_ABI } from '#portfolio/kuru/core/kuru2Abi.ts'
import { KURU2_LIMITER } from '#portfolio/kuru/core/kuru2Markets.ts'
import { kuruClient } from '#portfolio/kuru/getKuru2Market.ts'
import { type KuruResult, type KuruTrader, ownerOf, payoutOf, runKuruJob } from '#trading/kuru/kuruJob.ts'
import { kuruT as t } from '#trading/kuru/texts.ts'

import { kuru2WithdrawCall } from './kuru2Calls.ts'
import { freeBalanceRaw, rootAccountId } from './kuru2Reads.ts'

export interface Kuru2Capacity {
  readonly availableUsd: number
  readonly requiredUsd: number
  readonly withinLimit: boolean
}

const limiter = { abi: KURU2_LIMITER_ABI, address: KURU2_LIMITER } as const
const microDollars = (usd: number) => BigInt(Math.round(usd * 1e6))
const dollars = (usd36: bigint) => Number(usd36 / 10n ** 30n) / 1e6

export async function withdrawCapacity(token: Hex, amount: bigint): Promise<Kuru2Capacity> {
  if (amount <= 0n) {
    const { availableUsd36 } = await readContract(kuruClient(), {
      ...limiter,
      functionName: 'getCapacityState',
    })
    return { availableUsd: dollars(availableUsd36), requiredUsd: 0, withinLimit: true }
  }
  const [required, available, withinLimit] = await readContract(kuruClient(), {
    ...limiter,
    functionName: 'previewWithdrawal',
    args: [token, amount],
  })
  return { availableUsd: dollars(available), requiredUsd: dollars(required), withinLimit }
}

/** The part of `amount` that fits now, 0.1 % short so that it still fits after a tick of the price. */
export async function maxWithdrawNow(token: Hex, amount: bigint) {
  const capacity = await withdrawCapacity(token, amount)
  if (capacity.withinLimit) return { amount, capacity }
  const required = microDollars(capacity.requiredUsd) + 1n
  const available = microDollars(capacity.availableUsd)
  return { amount: available < required ? (amount * available * 999n) / (required * 1000n) : 0n, capacity }
}

/** Answers with the transaction's hash. */
export async function withdraw2(
  trader: KuruTrader,
  token: Hex,
  wanted: bigint | 'all',
): Promise<KuruResult<string>> {
  const owner = ownerOf(trader)
  const rootId = await rootAccountId(owner)
  if (rootId === 0n) throw new UserError(t('noAccount'))
  const amount = wanted === 'all' ? await freeBalanceRaw(rootId, token) : wanted
  if (amount <= 0n) throw new UserError(t('nothingFree'))
  const { withinLimit, availableUsd, requiredUsd } = await withdrawCapacity(token, amount)
  if (!withinLimit) {
    const [available, required] = [
      formatAmount(Math.floor(availableUsd)),
      formatAmount(Math.ceil(requiredUsd)),
    ]
    throw new UserError(t('overCapacity', { available, required }))
  }
  const call = kuru2WithdrawCall(rootId, token, amount, owner)
  const step = { label: t('kuru.withdrawing'), call, ...payoutOf(call.to, token) }
  return runKuruJob(trader, [step], (last) => last.hash)
}
