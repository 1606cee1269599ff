import { useCommonT } from '#app/i18n/common.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { useTokenT } from './texts.ts'
import { useGapsText } from './useGapsText.ts'

/** In place of a choice of holdings, when there are none. While networks are silent nobody knows that, and it says so. */
export function NothingHeld({
  portfolio,
  title,
  text,
}: {
  portfolio: Portfolio | undefined
  title: string
  text?: string
}) {
  const t = useTokenT()
  const common = useCommonT()
  const panels = usePanels()
  const gaps = useGapsText(portfolio)
  return (
    <Empty title={gaps ? t('list.noneFound') : title} text={gaps?.text ?? text}>
      {panels.has('receive') && (
        <BigButton onClick={() => panels.open('receive')}>{common('act.receive')}</BigButton>
      )}
    </Empty>
  )
}
