import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { DizedoruToken } from '#privacy/pool/service/poolReads.ts'
import { worthText } from '#send/worthText.ts'

export const poolWorth = (
  raw: bigint,
  { decimals, symbol, usd }: DizedoruToken,
  { label }: DizedoruNetwork,
): string => worthText(usdValueOf(raw, decimals, usd ?? null), { chain: label, symbol })
