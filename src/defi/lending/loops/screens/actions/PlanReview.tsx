import { type ReactNode, useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Reason } from '#app/ui/flow/Reason.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { SLIPPAGE_BPS } from '#defi/lending/loops/core/plan/sizing.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { homeFeeFact } from '#portfolio/homeFeeFact.ts'
import { ActionNews } from '#defi/lending/markets/screens/ActionNews.tsx'

import type { SequenceState } from './useLoopSequence.ts'

const LARGE_GAP_BPS = 500

export function PlanReview<Plan>({
  state: { plan, fee, blocked, action, cancel, confirm },
  route = 'none',
  notes,
  priceGapBps = 0,
  children,
}: {
  state: SequenceState<Plan>
  /** By how much the sale pays less than it should. Much of that takes a tick; nothing here forbids a way out. */
  priceGapBps?: number
  route?: 'curve' | 'mint' | 'kyber' | 'pendle' | 'erc4626' | 'none'
  notes: readonly (string | false)[]
  children: ReactNode
}) {
  const t = useLoopT()
  const [agreed, agree] = useState<Plan>()
  const offPrice = priceGapBps > 0 && t('pos.offPrice', { pct: (priceGapBps / 100).toFixed(2) })
  const isHeld = priceGapBps >= LARGE_GAP_BPS && agreed !== plan
  const way =
    route !== 'none' &&
    joinSentences(t(`action.route.${route}`), t('action.minOut', { slip: SLIPPAGE_BPS / 100 }))
  const said = [way, ...notes].filter((note) => note !== false)
  return (
    <>
      {offPrice && priceGapBps < LARGE_GAP_BPS && <Notice tone="bad">{offPrice}</Notice>}
      {offPrice && priceGapBps >= LARGE_GAP_BPS && (
        <WarningBox
          tone="bad"
          agree={{
            text: t('pos.offPriceAgree'),
            checked: !isHeld,
            onChange: (agrees) => agree(agrees ? plan : undefined),
          }}
        >
          {offPrice}
        </WarningBox>
      )}
      {children}
      <Facts facts={homeFeeFact(fee, 'monad')} />
      {said.length > 0 && (
        <ul className="z-note z-group">
          {said.map((note) => (
            <li key={note}>{note}</li>
          ))}
        </ul>
      )}
      <div className="z-pair">
        <BigButton variant="ghost" disabled={blocked} onClick={cancel}>
          {t('action.cancel')}
        </BigButton>
        <ConfirmButton about={[plan]} busy={action.busy} disabled={isHeld} onClick={confirm}>
          {t('action.confirm')}
        </ConfirmButton>
      </div>
    </>
  )
}

export function SequenceNews<Plan>({ state: { planning, refusal, action } }: { state: SequenceState<Plan> }) {
  const t = useLoopT()
  if (refusal)
    return (
      <Notice tone="bad">
        <Reason {...refusal} />
      </Notice>
    )
  if (!planning) return <ActionNews action={action} />
  return (
    <div role="status">
      <Notice tone="wait">{t('action.planning')}</Notice>
    </div>
  )
}
