import { formatUsd } from '#lib/format/usd.ts'

import { sendT } from './texts.ts'

/** For the head of a review: the dollars that are paid, and where. Null is unknown, not zero. */
export function worthText(usd: number | null, where: { chain: string; symbol: string }): string {
  return usd === null
    ? sendT('review.valueUnknown', where)
    : sendT('review.value', { ...where, usd: formatUsd(usd) })
}
