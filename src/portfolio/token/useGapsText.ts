import { joinSentences } from '#app/i18n/joinSentences.ts'
import { chainById } from '#core/chains/chains.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { useTokenT } from './texts.ts'

/** Says which networks don't answer, and what that means for the holdings in sight. */
export function useGapsText(
  portfolio: Portfolio | undefined,
  unread: readonly string[] = [],
): { text: string; names: string[] } | undefined {
  const t = useTokenT()
  const { rows = [], chainErrors = [] } = portfolio ?? {}
  const names = [...chainErrors.map(({ chainId }) => chainById(chainId)?.name ?? chainId), ...unread]
  const [first] = names
  if (first === undefined) return undefined
  const isKnown =
    unread.length === 0 && chainErrors.every(({ chainId }) => rows.some((row) => row.chainId === chainId))
  const who =
    names.length === 1
      ? t('list.unreachable.one', { chain: first })
      : t('list.unreachable.other', { count: names.length })
  return { text: joinSentences(who, t(isKnown ? 'list.lastKnown' : 'list.notCounted')), names }
}
