import { formatAmount } from '#lib/format/amount.ts'
import { useSimpleT } from '#simple/texts.ts'

export function useSharesText(): (shares: number) => string {
  const t = useSimpleT()
  return (shares) => (shares === 1 ? t('shares.one') : t('shares.other', { count: formatAmount(shares) }))
}
