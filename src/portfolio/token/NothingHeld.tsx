import { useCommonT } from '#app/i18n/common.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { homeFacts } from '#portfolio/core/homeFacts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { OtherChainHoldings, type OtherChainHoldingsProps } from './OtherChainHoldings.tsx'
import { useTokenT } from './texts.ts'
import { useGapsText } from './useGapsText.ts'
import { useNothing } from './useNothing.ts'

/**
 * While networks are silent nobody knows that nothing is held, and it says so. `elsewhere` is what the account has on
 * other chains, where that counts: whoever has only Bitcoin doesn't have nothing.
 */
export function NothingHeld({
  portfolio,
  title,
  text,
  elsewhere,
}: {
  portfolio: Portfolio | undefined
  title: string
  text?: string
  elsewhere?: OtherChainHoldingsProps
}) {
  const t = useTokenT()
  const common = useCommonT()
  const panels = usePanels()
  const { held = [], view } = elsewhere ?? {}
  const gaps = useGapsText(portfolio, view && [...view.unread, ...view.unreadPrivate])
  const nothing = useNothing(title, text, (portfolio?.unsearched ?? []).length > 0)
  if (elsewhere && held.length > 0) return <OtherChainHoldings {...elsewhere} />
  if (view && homeFacts(portfolio, view).isComing) return <GhostRows count={4} />
  return (
    <Empty title={gaps ? t('list.noneFound') : nothing.title} text={gaps?.text ?? nothing.text}>
      {panels.has('receive') && (
        <BigButton onClick={() => panels.open('receive')}>{common('act.receive')}</BigButton>
      )}
    </Empty>
  )
}
