import { commonT } from '#app/i18n/common.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import type { Deal } from '#lib/terms.ts'
import { reviewT } from '#swap/review/texts.ts'

import type { CurvePrice } from './curvePrice.ts'

interface Token {
  readonly symbol: string
  readonly decimals: number
}

export function curvePriceFacts({ expected, least }: CurvePrice, token: Token): FactList {
  return {
    [commonT('common.getAbout')]: amountOf(expected, token),
    [commonT('common.getLeast')]: amountOf(least, token),
  }
}

/** What it gave, where that was measured. */
export function curveGotFacts(result: unknown, token: Token, afterFee = (raw: bigint) => raw): FactList {
  const came = (result as { deal?: Deal } | undefined)?.deal?.changes.at(-1)
  return came ? { [reviewT('end.got')]: amountOf(afterFee(came.by), token) } : {}
}

const amountOf = (raw: bigint, { symbol, decimals }: Token) =>
  `${formatFineAmount(displayNumber(raw, decimals))} ${symbol}`
