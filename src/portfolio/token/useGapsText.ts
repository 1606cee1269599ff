import { joinSentences } from '#app/i18n/joinSentences.ts'
import { errorName } from '#portfolio/core/homeFacts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { useTokenT } from './texts.ts'

export function useGapsText(
  portfolio: Portfolio | undefined,
  unread: readonly string[] = [],
): { text: string; names: string[] } | undefined {
  const t = useTokenT()
  const { rows = [], chainErrors = [] } = portfolio ?? {}
  const names = [...chainErrors.map(errorName), ...unread]
  const [first] = names
  if (first === undefined) return undefined
  const isKnown =
    unread.length === 0 &&
    chainErrors.every(({ chainId, hasGaps }) => !hasGaps && rows.some((row) => row.chainId === chainId))
  const who =
    names.length === 1
      ? t('list.unreachable.one', { chain: first })
      : t('list.unreachable.other', { count: names.length })
  return { text: joinSentences(who, t(isKnown ? 'list.lastKnown' : 'list.notCounted')), names }
}
