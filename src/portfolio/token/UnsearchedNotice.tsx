import { Notice } from '#app/ui/Notice.tsx'
import { chainLabel } from '#chains/chainLabel.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { useUnsearchedT } from './unsearchedTexts.ts'

/** Nobody could look for coins that the wallet doesn't list. */
export function UnsearchedNotice({ portfolio }: { portfolio: Portfolio | undefined }) {
  const t = useUnsearchedT()
  const { unsearched = [], chainErrors = [] } = portfolio ?? {}
  // A network that doesn't answer at all is named elsewhere.
  const networks = unsearched
    .filter((id) => !chainErrors.some(({ chainId }) => chainId === id))
    .map(chainLabel)
  const [network] = networks
  return (
    network && (
      <div title={networks.join(', ')}>
        <Notice tone="wait">
          {networks.length === 1 ? t('one', { network }) : t('other', { count: networks.length })}
        </Notice>
      </div>
    )
  )
}
