import { usePanels } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { monadLst } from '#portfolio/core/monadLsts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { stakedHoldings } from './core/stakeOptions.ts'
import { statedApy } from './statedApy.ts'
import { useStakeT } from './texts.ts'

export function StakePositions({
  portfolio,
  hidden = false,
}: {
  portfolio: Portfolio | undefined
  hidden?: boolean
}) {
  const t = useStakeT()
  const { open } = usePanels()
  const isPrivate = useSettingsStore((settings) => settings.privacyMode)
  const held = stakedHoldings(portfolio?.rows ?? [])
  if (isPrivate || held.length === 0) return null
  const totalUsd = held.reduce((sum, { row }) => sum + (row.usd ?? 0), 0)
  const vault = held.map(({ option }) => monadLst(option.lstAddress)).find(Boolean)
  return (
    <Section
      title={t('stakePos.title')}
      aside={
        vault && (
          <Button intent="plain" onClick={() => open('stakeexit', { initialAsset: vault.symbol })}>
            {t('stakePos.unstake')}
          </Button>
        )
      }
    >
      <div className="z-group">
        <Rows label={t('stakePos.earning')}>
          {held.map(({ option, row }) => (
            <Row
              key={option.lstSymbol}
              mark={<TokenMark {...row.token} />}
              name={`${option.lstSymbol} · ${option.provider}`}
              note={t('stakePos.networkApy', { network: option.network, apy: statedApy(option) })}
              wholeNote
              value={formatAmount(row.ui, 6)}
              under={row.usd === null ? undefined : formatUsd(row.usd)}
              stale={row.staleSince !== undefined}
              hidden={hidden}
              onClick={() => open('swap', { initial: row })}
            />
          ))}
        </Rows>
        <Facts facts={{ [t('stakePos.stakedValue')]: totalUsd > 0 && !hidden && formatUsd(totalUsd) }} />
        <p className="z-note">{t('stakePos.footer')}</p>
      </div>
    </Section>
  )
}
