import { useState } from 'react'

import { IconButton } from '#app/ui/IconButton.tsx'
import { Section } from '#app/ui/Section.tsx'
import { portfolioKeys } from '#config/storageKeys/portfolio.ts'
import { readLocalFlag, writeLocalFlag } from '#lib/localFlag.ts'
import type { PrivateSplit } from '#portfolio/core/splitPrivateHoldings.ts'

import { PrivateCoins, PrivateTotal } from './PrivateCoins.tsx'
import { usePrivateT } from './texts.ts'

export function PrivateBalanceCard({ split, paused }: { split: PrivateSplit; paused: boolean }) {
  const t = usePrivateT()
  const [hidden, setHidden] = useState(() => readLocalFlag(portfolioKeys.hideAmounts))
  const toggle = () => {
    writeLocalFlag(portfolioKeys.hideAmounts, !hidden)
    setHidden(!hidden)
  }
  const shown = { split, paused, hidden }
  return (
    <Section
      title={t('pbc.header')}
      aside={
        <span className="z-total-line">
          <PrivateTotal {...shown} />
          <IconButton
            icon={hidden ? 'eyeOff' : 'eye'}
            label={t(hidden ? 'pbc.show' : 'pbc.hide')}
            onClick={toggle}
          />
        </span>
      }
    >
      {paused ? <p className="z-note">{t('pbc.pausedNote')}</p> : <PrivateCoins {...shown} />}
    </Section>
  )
}
