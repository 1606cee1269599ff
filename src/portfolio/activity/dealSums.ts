import { knownChain } from '#chains/knownChain.ts'
import { isIncome, type PaidCoin } from '#chains/payments.ts'
import { displayNumber, uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'

import type { ActivityRow } from './activityRow.ts'
import { type Deal, isFee, isFromOutput } from './deals.ts'

/** What went and what came, less or with the wallet's own fee, whichever transaction has paid that. */
export function sumsOf({
  payment,
  steps,
}: Deal): Pick<ActivityRow, 'amountUi' | 'symbol' | 'came' | 'serviceFee'> {
  const { network, coin, amount, raw, feeIn = 0, gets, end, job } = payment
  const [spent, brought] = [coin, gets?.to === undefined ? gets : undefined].map(
    (one) => one && knownCoin(network, { ...one, address: one.address ?? '' }),
  )
  if (!spent) throw new Error('A payment has a coin')
  if (raw !== undefined) return { amountUi: wholeOf(BigInt(raw), spent) ?? null, symbol: spent.symbol }

  const fees = steps.filter(isFee)
  const isOut = fees.some((fee) => isFromOutput(fee, payment))
  const feeCoin = (isOut && !isIncome(payment) && brought) || spent
  const fee = fees.reduce((sum, one) => sum + rawOf(one.raw, one.amount, feeCoin), 0n)
  const feeUi = fee > 0n ? wholeOf(fee, feeCoin) : undefined
  const more = isIncome(payment) ? -fee : (isOut ? 0n : fee) - (end?.is === 'done' ? BigInt(feeIn) : 0n)
  return {
    amountUi: amount === null ? null : plus(amount, more, spent),
    symbol: coin.symbol,
    came: gets &&
      brought && {
        amountUi:
          gets.gross === undefined ? (gets.amount ?? null) : plus(gets.gross, isOut ? -fee : 0n, brought),
        symbol: gets.symbol,
        isExpected: gets.network !== network || (job !== undefined && gets.gross === undefined),
      },
    serviceFee: feeUi === undefined ? undefined : { amountUi: feeUi, symbol: feeCoin.symbol },
  }
}

function knownCoin(network: string, coin: PaidCoin): PaidCoin {
  const known =
    coin.address === 'native' ? knownChain(network)?.gasToken : curatedToken(network, coin.address)
  return { ...coin, symbol: coin.symbol || (known?.symbol ?? ''), decimals: coin.decimals ?? known?.decimals }
}

const rawOf = (raw: string | undefined, amount: number | null, { decimals = 0 }: PaidCoin): bigint =>
  raw === undefined ? uiToBaseUnits(amount ?? 0, decimals) : BigInt(raw)

const wholeOf = (raw: bigint, { decimals }: PaidCoin) =>
  decimals === undefined ? undefined : displayNumber(raw, decimals)

/** Exact, as far as a number can be. */
const plus = (amount: number, by: bigint, { decimals }: PaidCoin): number =>
  by === 0n || decimals === undefined ? amount : displayNumber(uiToBaseUnits(amount, decimals) + by, decimals)
