/*
 * Lays out the panel that lists an account's positions, with the cards for venues read by EVM
 * address in one group and staking, liquidity and stocks in another. The cards do their own
 * reading; the panel decides which of them are mounted and holds back the content through
 * `OnceKnown`. The buttons at the foot lead to the panels where money can be put to work.
 */
import { useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { OnceKnown } from '#app/ui/OnceKnown.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { HYPERLIQUID_ENABLED } from '#config/deployment/venueSwitches.ts'
import { LiquidityPositions } from '#defi/liquidity/book/LiquidityPositions.tsx'
import { StakePositions } from '#defi/staking/StakePositions.tsx'
import { formatClock } from '#lib/format/time.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { Stocks } from '#portfolio/stocks/screens/Stocks.tsx'

import { KuruCard } from './KuruCard.tsx'
import { LendingCard } from './LendingCard.tsx'
import { OtherVenues } from './OtherVenues.tsx'
import { PerpsCard } from './PerpsCard.tsx'
import { usePositionsT } from './texts.ts'
import { useVenuesAnswered } from './useVenue.ts'

/** It only reads; each venue shows when it answers, and fails alone. */
export function PositionsPanel({
  account,
  portfolio,
  onClose,
}: PanelProps<'positions'> & { portfolio: Portfolio | undefined }) {
  const t = usePositionsT()
  // `usePanelName` returns a function, which is called at once for this panel's own name.
  const title = usePanelName()('positions')
  // `has` guards the Earn button alone; the one for staking is offered without asking.
  const { has, open } = usePanels()
  // `Date.now` is handed over uncalled, so React runs it once on mount. The time in the bar thus
  // stays that of opening and doesn't move with each render.
  const [openedAt] = useState(Date.now)
  // Matters only with an EVM address. Without one the venue cards aren't mounted, so there is no
  // answer from them to wait for, and `isKnown` is true from the start.
  const hasAnswers = useVenuesAnswered()
  // May be empty, which leaves out the whole first group; the second is drawn either way.
  const owner = account.evmAddress
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} note={t('positions.sub', { time: formatClock(openedAt) })} onClose={onClose} />
      <OnceKnown isKnown={!owner || hasAnswers}>
        <Columns>
          {owner && (
            <>
              {HYPERLIQUID_ENABLED && <PerpsCard owner={owner} />}
              <KuruCard owner={owner} />
              <LendingCard owner={owner} />
              <OtherVenues account={account} />
            </>
          )}
          <>
            <StakePositions portfolio={portfolio} />
            <LiquidityPositions account={account} />
            <Stocks account={account} />
          </>
        </Columns>
        <Footer note={t('positions.footer')}>
          <BigButton variant="ghost" onClick={() => open('stake')}>
            {t('positions.stake')}
          </BigButton>
          {has('earn') && (
            <BigButton variant="ghost" onClick={() => open('earn')}>
              {t('positions.autoYield')}
            </BigButton>
          )}
        </Footer>
      </OnceKnown>
    </Panel>
  )
}
