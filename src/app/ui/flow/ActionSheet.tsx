import { type ReactNode, useEffect, useRef } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { StepBack } from '#app/ui/StepBack.tsx'

import { EndView, type EndPages } from './EndView.tsx'
import { FormView, type FormPage } from './FormView.tsx'
import { ReviewView, type ReviewPage } from './ReviewView.tsx'
import type { RunningFlow } from './useFlow.ts'

export interface ActionSheetProps<Plan, Result> extends EndPages<Plan, Result> {
  flow: RunningFlow<Plan, Result>
  onClose: () => void
  /** Over the whole screen, for forms with several fields. */
  panel?: boolean
  /** Stands above the form and the review. */
  opening?: ReactNode
  form: FormPage
  review: (plan: Plan) => ReviewPage
  /** In place of the review while it works: a `LongJob`, for work that takes minutes. */
  job?: ((plan: Plan) => ReactNode) | undefined
}

/**
 * The one surface on which a person does something that counts. It can't be closed while it works on something
 * unrecorded, and never offers to repeat what may have landed.
 */
export function ActionSheet<Plan, Result>({
  flow,
  onClose,
  panel = false,
  opening,
  form,
  review,
  job,
  ...ends
}: ActionSheetProps<Plan, Result>) {
  const { now } = flow
  const close = useBusyClose(onClose, !flow.canLeave)
  const running = now.at === 'working' ? job?.(now.plan) : undefined
  const page = now.at === 'ended' ? 'end' : running ? 'job' : 'plan' in now ? 'review' : 'form'
  const view = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (view.current) readOn(view.current)
  }, [page])
  // After a long job the review is read from its top again, and the reason stands at its foot.
  const hasFailed = now.at === 'reviewing' && now.problem !== undefined
  useEffect(() => {
    const alerts = view.current?.querySelectorAll('[role=alert]') ?? []
    if (hasFailed) [...alerts].at(-1)?.scrollIntoView?.({ block: 'center' })
  }, [hasFailed])

  const reviewed = now.at !== 'ended' && 'plan' in now ? review(now.plan) : undefined
  const isWorking = now.at === 'working'
  const hasFormBehind = form.children !== undefined && reviewed !== undefined
  const content = (
    <>
      {/* On a sheet the outcome is short, and has its own way out. */}
      {(panel || page !== 'end') && (
        <PanelBar
          title={page === 'form' ? form.title : reviewed?.title}
          small={!panel || page !== 'form'}
          onBack={hasFormBehind ? flow.back : undefined}
          backDisabled={isWorking}
          onClose={close}
          closeDisabled={!flow.canLeave}
        />
      )}
      {hasFormBehind && !isWorking && <StepBack onBack={flow.back} />}
      {page !== 'end' && page !== 'job' && opening}
      <div ref={view} className="z-flow">
        {now.at === 'ended' ? (
          <EndView key={now.ending.is} {...ends} flow={flow} now={now} onClose={close} />
        ) : running ? (
          running
        ) : 'plan' in now ? (
          reviewed && (
            <ReviewView
              page={reviewed}
              now={now}
              flow={flow}
              receiptUrl={(hash) => ends.receiptUrl?.(hash, now.plan)}
            />
          )
        ) : (
          <FormView page={form} now={now} flow={flow} />
        )}
      </div>
    </>
  )
  const Surface = panel ? Panel : BottomSheet
  return (
    <Surface onClose={close} label={form.title}>
      {content}
    </Surface>
  )
}

/** A new page is read from its top, and the keyboard goes on at its title. */
function readOn(view: HTMLElement): void {
  view.closest('.z-panel, .z-sheet')?.scrollTo?.(0, 0)
  const title = view.parentElement?.querySelector('h1')
  if (!title || view.contains(document.activeElement)) return
  title.tabIndex = -1
  title.focus({ preventScroll: true })
}
