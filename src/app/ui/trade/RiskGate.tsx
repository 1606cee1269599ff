/*
 * Draws a closable panel that lists risks as numbered points above a footer with a tick and a
 * button. The tick is local state and gates the button, whose press calls `onAccept`; the panel
 * itself neither closes nor remembers the answer.
 */
import './positions.css'

import { useState, type ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'

/** The panel that stands in place of a risky feature until its risks are accepted. The feature stores the yes. */
export function RiskGate({
  title,
  heading,
  risks,
  agreement,
  accept,
  onAccept,
  onClose,
}: {
  title: string
  heading?: string
  /**
   * Items are keyed by their position, which suits a list whose order stays put while the panel is
   * open.
   */
  risks: readonly { title?: string; body: ReactNode }[]
  /** The sentence beside the tick. */
  agreement: ReactNode
  accept: string
  onAccept: () => void
  onClose: () => void
}) {
  const common = useCommonT()
  // Lost when the panel unmounts, so a new mount asks for the tick again. While false, the button
  // gets the `common.tick` text as `missing`.
  const [agreed, setAgreed] = useState(false)
  return (
    <Panel label={title} className="z-gate" onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      <WarningBox title={heading}>
        <ol className="z-points">
          {risks.map((risk, at) => (
            <li key={at}>
              {risk.title && <h2 className="z-name">{risk.title}</h2>}
              <p>{risk.body}</p>
            </li>
          ))}
        </ol>
      </WarningBox>
      <Footer>
        <Check checked={agreed} onChange={setAgreed}>
          {agreement}
        </Check>
        <BigButton missing={agreed ? null : common('common.tick')} onClick={onAccept}>
          {accept}
        </BigButton>
      </Footer>
    </Panel>
  )
}
