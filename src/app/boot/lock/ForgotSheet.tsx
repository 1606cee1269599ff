/*
 * Asks for confirmation before the session store wipes the wallet. Ticking the box enables the
 * removal button, which runs the wipe and then closes the sheet, whether or not the wipe
 * succeeded. LockScreen decides when the sheet is mounted.
 */
import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { End } from '#app/ui/End.tsx'
import { Title } from '#app/ui/Title.tsx'

import { useLockT } from './texts.ts'

/**
 * Turns the b tags inside the translated steps into bold elements.
 */
const bold = { b: (text: string) => <b>{text}</b> }

export function ForgotSheet({ onClose }: { onClose: () => void }) {
  const t = useLockT()
  const wipe = useWalletStore((wallet) => wallet.wipe)
  const [sure, setSure] = useState(false)
  const [removing, setRemoving] = useState(false)
  const remove = async () => {
    // Set before the wait, so the button shows its busy state throughout the wipe. It isn't reset,
    // because closing unmounts the sheet.
    setRemoving(true)
    // What is left after a failure shows in the session, which this screen follows.
    await wipe().catch(() => undefined)
    // A rejected wipe gets here too, since the catch turns it into undefined.
    onClose()
  }
  return (
    <BottomSheet label={t('forgot.label')} onClose={onClose}>
      <Title text={t('forgot.body')}>{t('lock.forgot')}</Title>
      <ol className="z-points">
        <li>{renderRichText(t('forgot.step.find'), bold)}</li>
        <li>{renderRichText(t('forgot.step.fresh'), bold)}</li>
      </ol>
      <End>
        <label className="z-check">
          <input type="checkbox" checked={sure} onChange={(event) => setSure(event.target.checked)} />
          <span>{t('forgot.ack')}</span>
        </label>
        <BigButton variant="bad" disabled={!sure} busy={removing} onClick={() => void remove()}>
          {removing ? t('forgot.removing') : t('forgot.remove')}
        </BigButton>
        <BigButton variant="plain" onClick={onClose}>
          {t('forgot.keep')}
        </BigButton>
      </End>
    </BottomSheet>
  )
}
