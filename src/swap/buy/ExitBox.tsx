import { useEffect, useState } from 'react'

import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { ExitVerdict } from '#swap/routing/exitCheck.ts'

import type { RoutedBuy } from './quoteBuy.ts'
import { useBuyT } from './texts.ts'

const LOOKS = {
  'no-exit': { title: 'buy.exit.blocked', tone: 'bad' },
  'high-tax': { title: 'buy.exit.highTax', tone: 'wait' },
  unknown: { title: 'buy.exit.unverified', tone: 'wait' },
  sellable: { title: 'buy.exit.checked', tone: 'info' },
} as const

export function useExitVerdict(check: RoutedBuy['exit']): ExitVerdict | undefined {
  const [answer, setAnswer] = useState<{ to: unknown; verdict: ExitVerdict }>()
  useEffect(() => {
    let wanted = true
    void check?.then((verdict) => wanted && setAnswer({ to: check, verdict }))
    return () => {
      wanted = false
    }
  }, [check])
  return answer?.to === check ? answer?.verdict : undefined
}

export function ExitBox({ buy, verdict }: { buy: RoutedBuy; verdict: ExitVerdict | undefined }) {
  const t = useBuyT()
  if (!buy.exit)
    return (
      <WarningBox tone="info" title={t('buy.exit.unverified')}>
        {t('buy.exit.otherChain')}
      </WarningBox>
    )
  if (!verdict) return <WarningBox tone="info" title={t('buy.exit.checking')} />
  const { title, tone } = LOOKS[verdict.verdict]
  return (
    <WarningBox tone={tone} title={t(title)}>
      {verdict.message}
    </WarningBox>
  )
}
