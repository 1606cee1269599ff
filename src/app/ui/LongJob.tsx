import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'

import { ConfirmButton } from './ConfirmButton.tsx'
import { Facts, type FactList } from './Facts.tsx'
import { Footer } from './Footer.tsx'
import { OutcomeView } from './OutcomeView.tsx'
import { Progress } from './Progress.tsx'

/** A page for work that takes minutes on this device: a proof, a search, a scan. Stands under a `PanelBar`. */
export function LongJob({
  title,
  text,
  progress,
  facts = {},
  children,
  onCancel,
  cancel,
  note,
}: {
  /** What runs now. Screen readers are told each change, so counters belong in `progress` or `facts`. */
  title: string
  text?: ReactNode
  /** Under the bar: "1,284,505 tries so far". */
  progress?: string | undefined
  facts?: FactList
  children?: ReactNode
  /** Without it the job can't be stopped any more; the button stays in its place. */
  onCancel?: (() => void) | undefined
  cancel?: string
  /** What stopping costs: "Nothing is signed yet." */
  note?: ReactNode
}) {
  const common = useCommonT()
  return (
    <div className="z-flow__page">
      <OutcomeView phase="busy" title={title} text={text} high />
      <div className="z-field">
        <Progress label={title} />
        {progress && <p className="z-note z-figure">{progress}</p>}
      </div>
      <Facts facts={facts} />
      {children}
      <Footer note={note}>
        {/* It stands where the button was that started the job: a double tap must not stop it again. */}
        <ConfirmButton about={[]} variant="ghost" disabled={!onCancel} onClick={onCancel}>
          {cancel ?? common('act.cancel')}
        </ConfirmButton>
      </Footer>
    </div>
  )
}
