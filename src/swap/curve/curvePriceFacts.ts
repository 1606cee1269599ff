import type { FactList } from '#app/ui/Facts.tsx'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import type { Deal } from '#lib/terms.ts'
import { reviewT } from '#swap/review/texts.ts'

import type { CurvePrice } from './curvePrice.ts'
import { curveT as t } from './texts.ts'

interface Token {
  readonly symbol: string
  readonly decimals: number
}

export function curvePriceFacts({ expected, least }: CurvePrice, token: Token): FactList {
  return { [t('getAbout')]: amountOf(expected, token), [t('getLeast')]: amountOf(least, token) }
}

/** What it gave, where that was measured. */
export function curveGotFacts(result: unknown, token: Token, afterFee = (raw: bigint) => raw): FactList {
  const came = (result as { deal?: Deal } | undefined)?.deal?.changes.at(-1)
  return came ? { [reviewT('end.got')]: amountOf(afterFee(came.by), token) } : {}
}

const amountOf = (raw: bigint, { symbol, decimals }: Token) =>
  `${formatFineAmount(displayNumber(raw, decimals))} ${symbol}`
