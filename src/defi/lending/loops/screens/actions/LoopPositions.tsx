import { commonT } from '#app/i18n/common.ts'
import type { Address } from 'viem'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { Button } from '#app/ui/Button.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { useStatusT } from '#app/ui/flow/statusTexts.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Section } from '#app/ui/Section.tsx'
import { formatUnitsFixed, healthText, monText } from '#defi/lending/loops/core/figureTexts.ts'
import type { LoopPosition } from '#defi/lending/loops/markets/readLoopPosition.ts'
import type { CloseMode, LoopClosePlan } from '#defi/lending/loops/plans/planLoopClose.ts'
import type { NeverlandCloseMode, NeverlandClosePlan } from '#defi/lending/loops/plans/planNeverlandClose.ts'
import type { LoopRepayPlan } from '#defi/lending/loops/plans/planLoopRepay.ts'
import type { NeverlandRepayPlan } from '#defi/lending/loops/plans/planNeverlandRepay.ts'
import type { HeldLoop } from '#defi/lending/loops/positions/readLoopPositions.ts'
import type { NeverlandLoop } from '#defi/lending/loops/positions/readNeverlandLoops.ts'
import { useLeftovers, useLoopPositions } from '#defi/lending/loops/positions/useLoopPositions.ts'
import { lendClose, lendRepay, loopContext } from '#defi/lending/loops/send/lendSequences.ts'
import { neverlandClose, neverlandRepay } from '#defi/lending/loops/send/neverlandSequences.ts'
import type { LoopDone, LoopSigner } from '#defi/lending/loops/send/sendLoopCalls.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { LoopLeftovers } from './LoopLeftovers.tsx'
import { LoopPositionCard } from './LoopPositionCard.tsx'
import { PlanReview, SequenceNews } from './PlanReview.tsx'
import { type SequenceState, useLoopSequence } from './useLoopSequence.ts'

export function LoopPositions({
  signer,
  isSending,
  closed,
}: {
  signer: LoopSigner
  isSending: boolean
  closed: LoopDone | undefined
}) {
  const t = useLoopT()
  const { owner } = signer
  const status = useStatusT()
  const isClosedShort = closed?.deal?.breach !== undefined
  const leftovers = useLeftovers(owner, isSending)
  const { neverland, lend, readAgain } = useLoopPositions(owner, leftovers === null)
  return (
    <>
      {leftovers === null && <Notice tone="wait">{t('pos.underWay')}</Notice>}
      {leftovers && leftovers.length > 0 && <LoopLeftovers signer={signer} calls={leftovers} />}
      {closed && (
        <div role="status">
          <Notice tone={isClosedShort ? 'bad' : closed.leftover ? 'wait' : 'good'}>
            {joinSentences(
              isClosedShort ? status('short') : t('action.closed'),
              closed.leftover && leftovers === undefined && t('action.leftover'),
            )}
          </Notice>
        </div>
      )}
      {readAgain && (
        <Notice tone="bad" again={readAgain}>
          {t('pos.unread')}
        </Notice>
      )}
      {neverland.length + lend.length > 0 && (
        <Section title={t('pos.title')}>
          <div className="z-group">
            {neverland.map((held) => (
              <NeverlandPositionRow
                key={owner + held.market.id}
                owner={owner}
                isPq={signer.pq !== undefined}
                {...held}
              />
            ))}
            {lend.map((held) => (
              <LendPositionRow
                key={owner + held.market.id.toLowerCase()}
                owner={owner}
                isPq={signer.pq !== undefined}
                {...held}
              />
            ))}
          </div>
        </Section>
      )}
    </>
  )
}

function NeverlandPositionRow({
  owner,
  isPq,
  market,
  position,
}: { owner: Address; isPq: boolean } & HeldLoop<NeverlandLoop>) {
  const t = useLoopT()
  const state = useLoopSequence<NeverlandClosePlan>(market, 'close')
  const { plan } = state
  const repayment = useLoopSequence<NeverlandRepayPlan>(market, 'repay')
  const blocked = state.blocked || repayment.blocked
  const { collateral, debt, share, healthFactor, isExact, loops } = position
  const sym = market.collateral.symbol
  const close = (mode: NeverlandCloseMode) => () => {
    repayment.cancel()
    state.propose(neverlandClose(owner, market, mode))
  }
  return (
    <LoopPositionCard
      owner={owner}
      market={market}
      collateral={displayNumber(collateral, 18)}
      debt={displayNumber(share, 18)}
      health={
        debt > 0n && healthFactor === undefined ? '—' : healthText(debt > 0n ? healthFactor : undefined)
      }
      line={t('pos.row', { coll: monText(collateral), sym, debt: monText(share) })}
      isExact={isExact}
      actions={
        !plan && (
          <>
            <Button intent="ghost" disabled={blocked} onClick={close('instant-all-mon')}>
              {t('pos.closeMon')}
            </Button>
            <Button intent="ghost" disabled={blocked} onClick={close('repay-keep-lst')}>
              {debt === 0n ? t('pos.takeOut', { sym }) : t('pos.closeKeep')}
            </Button>
          </>
        )
      }
    >
      {debt > 0n && loops > 1 && <p className="z-note">{t('pos.shared')}</p>}
      {plan && (
        <PlanReview state={state} notes={[]} priceGapBps={plan.priceGapBps}>
          <CloseFacts
            repaid={`${monText(plan.repaid)} MON`}
            {...(plan.mode === 'instant-all-mon'
              ? { least: `${monText(plan.minMon)} MON` }
              : {
                  kept: [
                    `${monText(plan.lstKept)} ${sym}`,
                    plan.monBack > 0n && `${monText(plan.monBack)} MON`,
                  ],
                })}
          />
        </PlanReview>
      )}
      {repayment.action.ending?.is !== 'done' && <SequenceNews state={state} />}
      {state.needsRepayment && (
        <Repayment
          state={repayment}
          sumOf={({ repaid }) => `${monText(repaid)} MON`}
          onAsk={() => repayment.propose(neverlandRepay(owner, market, undefined, isPq))}
        />
      )}
    </LoopPositionCard>
  )
}

/** Where a loop can't pay for its own closing. */
function Repayment<Plan extends object>({
  state,
  sumOf,
  onAsk,
}: {
  state: SequenceState<Plan>
  sumOf: (plan: Plan) => string
  onAsk: () => void
}) {
  const t = useLoopT()
  const { plan, action, planning } = state
  const isRepaid = action.ending?.is === 'done' && !action.problem
  return (
    <>
      {plan && (
        <PlanReview state={state} notes={[]}>
          <Facts facts={{ [t('pos.fact.repaid')]: sumOf(plan) }} />
        </PlanReview>
      )}
      {!plan && !isRepaid && (
        <div>
          <Button intent="ghost" busy={planning} disabled={state.blocked} onClick={onAsk}>
            {t('pos.repay')}
          </Button>
        </div>
      )}
      {isRepaid && (
        <div role="status">
          <Notice tone="good">{t('pos.repaid')}</Notice>
        </div>
      )}
      <SequenceNews state={state} />
    </>
  )
}

function LendPositionRow({
  owner,
  isPq,
  market,
  position,
}: { owner: Address; isPq: boolean } & HeldLoop<LoopPosition>) {
  const t = useLoopT()
  const state = useLoopSequence<LoopClosePlan>(market, 'close')
  const { plan } = state
  const repayment = useLoopSequence<LoopRepayPlan>(market, 'repay')
  const { collateral, collateralDecimals, debt, debtDecimals, healthFactor } = position
  const [sym, dsym] = [market.collateral.symbol, market.debt.symbol]
  const disabled = state.blocked || repayment.blocked
  const close = (mode: CloseMode) => () => {
    repayment.cancel()
    state.propose(lendClose(owner, market, mode, loopContext(isPq)))
  }
  return (
    <LoopPositionCard
      owner={owner}
      market={market}
      collateral={displayNumber(collateral, collateralDecimals)}
      debt={displayNumber(debt, debtDecimals)}
      health={debt > 0n && healthFactor === undefined ? '—' : healthText(healthFactor)}
      line={t('pos.rowD', {
        coll: formatUnitsFixed(collateral, collateralDecimals),
        sym,
        debt: formatUnitsFixed(debt, debtDecimals),
        dsym,
      })}
      actions={
        !plan && (
          <>
            <Button intent="ghost" disabled={disabled} onClick={close('all-to-debt')}>
              {t('pos.closeTo', { sym: dsym })}
            </Button>
            <Button intent="ghost" disabled={disabled} onClick={close('repay-keep')}>
              {t('pos.keepColl', { sym })}
            </Button>
          </>
        )
      }
    >
      {plan && (
        <PlanReview
          state={state}
          route={plan.route}
          notes={[!isPq && plan.calls.length > 1 && t('action.steps', { n: plan.calls.length })]}
          priceGapBps={plan.priceGapBps}
        >
          {plan.heldForMin > 0 && <Notice tone="wait">{t('pos.held', { min: plan.heldForMin })}</Notice>}
          <CloseFacts
            repaid={`${formatUnitsFixed(debt, debtDecimals)} ${dsym}`}
            {...(plan.mode === 'all-to-debt'
              ? { least: `${formatUnitsFixed(plan.minBack, debtDecimals)} ${dsym}` }
              : {
                  kept: [
                    `${formatUnitsFixed(plan.kept, collateralDecimals)} ${sym}`,
                    plan.back > 0n && `${formatUnitsFixed(plan.back, debtDecimals)} ${dsym}`,
                  ],
                })}
          />
        </PlanReview>
      )}
      {repayment.action.ending?.is !== 'done' && <SequenceNews state={state} />}
      {state.needsRepayment && (
        <Repayment
          state={repayment}
          sumOf={({ repaid }) => `${formatUnitsFixed(repaid, debtDecimals)} ${dsym}`}
          onAsk={() => repayment.propose(lendRepay(owner, market, loopContext(isPq)))}
        />
      )}
    </LoopPositionCard>
  )
}

function CloseFacts({
  repaid,
  least,
  kept,
}: {
  repaid: string
  least?: string
  /** The collateral, and what its sale brings beyond the repayment. */
  kept?: readonly (string | false)[]
}) {
  const t = useLoopT()
  return (
    <Facts
      facts={{
        [commonT('common.getLeast')]: least,
        [t('pos.fact.keep')]: kept?.filter(Boolean).join(' + '),
        [t('pos.fact.repaid')]: repaid,
        [t('pos.fact.fee')]: t('pos.fact.noFee'),
      }}
    />
  )
}
