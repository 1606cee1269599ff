/*
 * Explains that the wallet looks unused and offers to open it or cancel. It keeps no state: both
 * answers go to the caller's callbacks, and the caller says when work is under way.
 */
import { useCommonT } from '#app/i18n/common.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Pane } from '#app/ui/Pane.tsx'

import { useWelcomeT } from './texts.ts'

/** The chosen passkey leads to a wallet that nobody has used: is it the right one? */
export function DoubtfulWallet({
  busy,
  onOpen,
  onCancel,
}: {
  /**
   * While true, cancel is disabled, so the person can't back out halfway through opening.
   */
  busy: boolean
  onOpen: () => void
  onCancel: () => void
}) {
  const t = useWelcomeT()
  const common = useCommonT()
  return (
    <Pane>
      <div>
        <h2 className="z-head">{t('welcome.emptyTitle')}</h2>
        <p className="z-text">{t('welcome.emptyBody')}</p>
      </div>
      <div className="z-stack">
        <BigButton busy={busy} onClick={onOpen}>
          {t('welcome.openIt')}
        </BigButton>
        <BigButton variant="plain" disabled={busy} onClick={onCancel}>
          {common('act.cancel')}
        </BigButton>
      </div>
    </Pane>
  )
}
