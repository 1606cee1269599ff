import type { ReactNode } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { monText } from '#defi/lending/loops/core/figureTexts.ts'
import { SLIPPAGE_BPS } from '#defi/lending/loops/core/plan/sizing.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { ActionNews } from '#defi/lending/markets/screens/ActionNews.tsx'

import type { SequenceState } from './useLoopSequence.ts'

/** A plan's figures, its remarks, and the two answers to it. */
export function PlanReview<Plan>({
  state: { plan, fee, blocked, action, cancel, confirm },
  route = 'none',
  notes,
  children,
}: {
  state: SequenceState<Plan>
  route?: 'curve' | 'mint' | 'kyber' | 'pendle' | 'erc4626' | 'none'
  notes: readonly (string | false)[]
  children: ReactNode
}) {
  const t = useLoopT()
  const way =
    route !== 'none' &&
    joinSentences(t(`action.route.${route}`), t('action.minOut', { slip: SLIPPAGE_BPS / 100 }))
  const said = [way, ...notes].filter((note) => note !== false)
  return (
    <>
      {children}
      {fee && <Facts facts={{ [t('fact.networkFee')]: `${monText(fee.most, 4)} MON` }} />}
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
        <ConfirmButton about={[plan]} busy={action.busy} onClick={confirm}>
          {t('action.confirm')}
        </ConfirmButton>
      </div>
    </>
  )
}

export function SequenceNews<Plan>({ state: { planning, refusal, action } }: { state: SequenceState<Plan> }) {
  const t = useLoopT()
  if (refusal) return <Notice tone="bad">{refusal}</Notice>
  if (!planning) return <ActionNews action={action} />
  return (
    <div role="status">
      <Notice tone="wait">{t('action.planning')}</Notice>
    </div>
  )
}
