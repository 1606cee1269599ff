import type { ReactNode } from 'react'
import type { Address } from 'viem'

import { BigButton } from '#app/ui/BigButton.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import {
  factorText,
  formatUnitsFixed,
  healthText,
  monText,
  plainText,
} from '#defi/lending/loops/core/figureTexts.ts'
import { LOOP_FEE_BPS } from '#defi/lending/loops/core/loopKinds.ts'
import type { LoopMarket, LstRate } from '#defi/lending/loops/core/LoopMarket.ts'
import { canOneClickOpen } from '#defi/lending/loops/core/oneClick.ts'
import { isSame } from '#defi/lending/loops/core/plan/resolveLoopMarket.ts'
import type { LoopOpenPlan } from '#defi/lending/loops/plans/planLoopOpen.ts'
import type { NeverlandOpenPlan } from '#defi/lending/loops/plans/planNeverlandOpen.ts'
import { useLoopPositions } from '#defi/lending/loops/positions/useLoopPositions.ts'
import { lendOpen, loopContext } from '#defi/lending/loops/send/lendSequences.ts'
import type { ChosenLoop } from '#defi/lending/loops/send/LoopSequence.ts'
import { neverlandOpen } from '#defi/lending/loops/send/neverlandSequences.ts'
import type { LoopSigner } from '#defi/lending/loops/send/sendLoopCalls.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { UNKNOWN } from '#lib/format/englishNumber.ts'

import { PlanReview, SequenceNews } from './PlanReview.tsx'
import { type SequenceState, useLoopSequence } from './useLoopSequence.ts'

interface Props {
  signer: LoopSigner
  chosen: ChosenLoop
  lsts: readonly LstRate[]
  stale: boolean
}

const SETUP_TEXTS = { approve: 'approve', 'morpho-auth': 'morpho', 'euler-operator': 'euler' } as const

const feeOf = ({ kind }: ChosenLoop) => ({ fee: (LOOP_FEE_BPS[kind] / 100).toFixed(2) })

/** An amount in MON passes through its dollar price, whose every change moves the last digits. */
const inputsOf = ({ equity, leverage, borrowShare }: ChosenLoop) =>
  [equity.toPrecision(12), leverage, borrowShare].join()

export function LoopOpenAction(props: Props) {
  const t = useLoopT()
  const { market, kind } = props.chosen
  if (!canOneClickOpen(market, kind)) return <p className="z-note z-center">{t('action.soonMarket')}</p>
  return market.exec?.adapter === 'neverland' ? (
    <NeverlandOpenAction {...props} />
  ) : (
    <LendOpenAction {...props} />
  )
}

function NeverlandOpenAction({ signer: { owner, pq }, chosen, lsts, stale }: Props) {
  const t = useLoopT()
  const isPq = pq !== undefined
  const state = useLoopSequence<NeverlandOpenPlan>(chosen.market, 'open', inputsOf(chosen))
  const { plan } = state
  return (
    <Opening
      state={state}
      stale={stale}
      owner={owner}
      market={chosen.market}
      onPlan={() => state.propose(neverlandOpen(owner, chosen, lsts, undefined, isPq))}
    >
      {plan && (
        <PlanReview
          state={state}
          route={plan.route}
          notes={[
            ...plan.setup.map((step) => t(`action.setup.${step}`)),
            !isPq && plan.calls.length > 1 && t('action.setupFirst', { n: plan.calls.length - 1 }),
          ]}
        >
          <Facts
            pane
            facts={{
              [t('action.youDeposit')]: `${monText(plan.deposit, 4)} MON`,
              [t('action.fee', feeOf(chosen))]: `${monText(plan.fee, 4)} MON`,
              [t('action.borrowed')]: plan.flash > 0n && `${monText(plan.flash)} MON`,
              [t('action.toWallet')]: plan.borrowToUser > 0n && `${monText(plan.borrowToUser)} MON`,
              [t('action.youGet')]: `≥ ${monText(plan.minCollateral)} ${chosen.market.collateral.symbol}`,
              [t('action.health')]: plan.health !== undefined && factorText(plan.health),
              [t('action.exitNow')]: plan.exit
                ? t('action.exitNowV', {
                    amt: monText(plan.exit.back),
                    sym: 'MON',
                    pct: plainText(-plan.exit.lossBps / 100),
                  })
                : UNKNOWN,
            }}
          />
        </PlanReview>
      )}
    </Opening>
  )
}

function LendOpenAction({ signer: { owner, pq }, chosen, stale }: Props) {
  const t = useLoopT()
  const isPq = pq !== undefined
  const { market } = chosen
  const state = useLoopSequence<LoopOpenPlan>(market, 'open', inputsOf(chosen))
  const { plan } = state
  const sym = market.debt.symbol
  const debtText = (amount: bigint) => formatUnitsFixed(amount, plan?.debtDecimals ?? 0)
  return (
    <Opening
      state={state}
      stale={stale}
      owner={owner}
      market={chosen.market}
      onPlan={() => state.propose(lendOpen(owner, chosen, loopContext(isPq)))}
    >
      {plan && (
        <PlanReview
          state={state}
          route={plan.route}
          notes={[
            ...plan.setup.map((step) => t(`action.setup.${SETUP_TEXTS[step]}`)),
            !isPq && plan.calls.length > 1 && t('action.steps', { n: plan.calls.length }),
          ]}
        >
          <Facts
            pane
            facts={{
              [t('action.youDeposit')]: `${debtText(plan.deposit)} ${sym}`,
              [t('action.fee', feeOf(chosen))]: `${debtText(plan.fee)} ${sym}`,
              [t('action.borrowed')]: plan.flash > 0n && `${debtText(plan.flash)} ${sym}`,
              [t('action.toWallet')]: plan.borrowToUser > 0n && `${debtText(plan.borrowToUser)} ${sym}`,
              [t('action.youGet')]:
                `≥ ${formatUnitsFixed(plan.minCollateral, plan.collateralDecimals)} ${market.collateral.symbol}`,
              [t('action.health')]: plan.healthFactor !== undefined && healthText(plan.healthFactor),
              [t('action.exitNow')]: t('action.exitNowV', {
                amt: debtText(plan.exitBack),
                sym,
                pct: plainText(-plan.exitLossBps / 100),
              }),
            }}
          />
        </PlanReview>
      )}
    </Opening>
  )
}

function Opening<Plan>({
  state,
  stale,
  owner,
  market,
  onPlan,
  children,
}: {
  state: SequenceState<Plan>
  stale: boolean
  owner: Address
  market: LoopMarket
  onPlan: () => void
  children: ReactNode
}) {
  const t = useLoopT()
  const { ending, problem } = state.action
  const { neverland, lend, readAgain } = useLoopPositions(owner, false)
  // It may have been closed elsewhere.
  const isOpen =
    readAgain !== undefined || [...neverland, ...lend].some((held) => isSame(held.market.id, market.id))
  return (
    <>
      {children || (
        <BigButton disabled={stale || state.action.blocked} busy={state.planning} onClick={onPlan}>
          {t(stale ? 'action.stale' : 'action.open')}
        </BigButton>
      )}
      <SequenceNews state={state} />
      {ending?.is === 'done' && (
        <div role="status" className="z-group">
          {isOpen && !problem && <Notice tone="good">{t('action.opened')}</Notice>}
          {ending.result.leftover && (
            <Notice tone="wait" icon="warn">
              {t('action.leftover')}
            </Notice>
          )}
        </div>
      )}
    </>
  )
}
