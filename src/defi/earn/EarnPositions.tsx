import { useQuery } from '@tanstack/react-query'

import { Button } from '#app/ui/Button.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { PositionCard } from '#app/ui/trade/PositionCard.tsx'
import { formatPercent } from '#lib/format/percent.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { type EarnStrategy, isOpenStrategy } from './core/earnRecords.ts'
import { fetchEarnStrategies } from './earnClient.ts'
import { useEarnT } from './texts.ts'

export function EarnPositions({
  owner,
  onWithdraw,
}: {
  owner: string
  onWithdraw: (strategy: EarnStrategy) => void
}) {
  const t = useEarnT()
  const {
    data = [],
    isError,
    refetch,
  } = useQuery({
    queryKey: ['earn-strategies', owner],
    queryFn: () => fetchEarnStrategies(owner),
    gcTime: 0,
  })
  const open = data.filter(isOpenStrategy)
  if (open.length === 0)
    return (
      isError && (
        <Notice tone="wait" again={() => void refetch()}>
          {t('earn.positionsUnread')}
        </Notice>
      )
    )
  return (
    <Section title={t('earn.yourPositions')}>
      <div className="z-group">
        {open.map((strategy) => (
          <PositionCard
            key={strategy.id}
            label={strategy.name}
            head={{
              name: strategy.name,
              note: `${formatUsd(strategy.usd)} · ${strategy.status}`,
              value: formatPercent(strategy.realizedApy),
            }}
            actions={
              <Button intent="ghost" onClick={() => onWithdraw(strategy)}>
                {t('earn.withdraw')}
              </Button>
            }
          />
        ))}
      </div>
    </Section>
  )
}
