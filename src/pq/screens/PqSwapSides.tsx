import { Notice } from '#app/ui/Notice.tsx'
import { PayReceive } from '#app/ui/PayReceive.tsx'
import { isVerifiedToken } from '#portfolio/core/isVerifiedToken.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

import { PqAmountField, type PqAmountProps } from './PqAmountField.tsx'
import { type PqHolder, PqTokenField } from './PqTokenField.tsx'
import { usePqT } from './texts.ts'

/** What is paid and what for, with a word on a coin that the wallet doesn't know. */
export function PqSwapSides({
  view,
  pay,
  to,
  onTo,
  onFlip,
}: {
  view: PqHolder
  pay: Omit<PqAmountProps, 'view'>
  to: PortfolioToken | undefined
  onTo: (token: PortfolioToken) => void
  onFlip: () => void
}) {
  const t = usePqT()
  return (
    <>
      <PayReceive
        pay={<PqAmountField view={view} {...pay} />}
        receive={
          <div className="z-field">
            <p className="z-label" aria-hidden="true">
              {t('swap.get')}
            </p>
            <PqTokenField label={t('swap.get')} view={view} value={to} onChange={onTo} />
          </div>
        }
        onFlip={onFlip}
        flipLabel={t('swap.flip')}
      />
      {to && to.address !== 'native' && !isVerifiedToken(to.chainId, to.address) && (
        <Notice tone="wait" icon="warn">
          {t('pick.unverified', to)}
        </Notice>
      )}
    </>
  )
}
