import { useEffect, useRef } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'

import { EndView, type EndPages } from './EndView.tsx'
import { FormView, type FormPage } from './FormView.tsx'
import { ReviewView, type ReviewPage } from './ReviewView.tsx'
import type { RunningFlow } from './useFlow.ts'

export interface ActionSheetProps<Plan, Result> extends EndPages<Plan, Result> {
  flow: RunningFlow<Plan, Result>
  onClose: () => void
  /** Over the whole screen, for forms with several fields. */
  panel?: boolean
  form: FormPage
  review: (plan: Plan) => ReviewPage
}

/**
 * The one surface on which a person does something that counts: form, quote, review, work, and how it ended.
 * It can't be closed while it works, and never offers to repeat what may have landed.
 */
export function ActionSheet<Plan, Result>({
  flow,
  onClose,
  panel = false,
  form,
  review,
  ...ends
}: ActionSheetProps<Plan, Result>) {
  const { now } = flow
  const close = useBusyClose(onClose, now.at === 'working')
  const page = now.at === 'ended' ? 'end' : 'plan' in now ? 'review' : 'form'
  const view = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (view.current) readOn(view.current)
  }, [page])

  const content = (
    <div ref={view} className="z-flow">
      {now.at === 'ended' ? (
        <EndView key={now.ending.is} {...ends} flow={flow} now={now} onClose={close} />
      ) : 'plan' in now ? (
        <ReviewView page={review(now.plan)} now={now} flow={flow} />
      ) : (
        <FormView page={form} now={now} flow={flow} titled={!panel} />
      )}
    </div>
  )
  if (!panel) {
    return (
      <BottomSheet onClose={close} label={form.title}>
        {content}
      </BottomSheet>
    )
  }
  return (
    <Panel onClose={close} label={form.title}>
      <PanelBar title={page === 'form' ? form.title : undefined} onClose={close} />
      {content}
    </Panel>
  )
}

/** A new page took the button with it that had the focus: the keyboard and the screen reader go on at its title. */
function readOn(view: HTMLElement): void {
  const title = view.querySelector('h1')
  if (!title || view.contains(document.activeElement)) return
  title.tabIndex = -1
  title.focus({ preventScroll: true })
}
