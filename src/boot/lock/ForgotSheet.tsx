import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { useBusyClose } from '#app/session/useBusyClose.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Check } from '#app/ui/Check.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { PanelBar } from '#app/ui/PanelBar.tsx'

import { useLockT } from './texts.ts'

/** Without a connection the way out is still there. */
const WhatElseGoes = lazyScreen(() =>
  import('#shell/leaving/WhatElseGoes.tsx').then(
    (file) => file.WhatElseGoes,
    () => () => null,
  ),
)

const bold = { b: (text: string) => <b>{text}</b> }

export function ForgotSheet({
  title,
  hasPasskey,
  onClose,
}: {
  title: string
  hasPasskey: boolean
  onClose: () => void
}) {
  const t = useLockT()
  const { withIt } = useBiometricWords()
  const wipe = useWalletStore((wallet) => wallet.wipe)
  const [sure, setSure] = useState(false)
  const [removing, setRemoving] = useState(false)
  const remove = async () => {
    setRemoving(true)
    // What is left after a failure shows in the session, which this screen follows.
    await wipe().catch(() => undefined)
    onClose()
  }
  const close = useBusyClose(onClose, removing)
  return (
    <BottomSheet label={title} onClose={close}>
      <PanelBar title={title} onClose={close} />
      <p className="z-text">{t('forgot.body')}</p>
      <ol className="z-points">
        {hasPasskey && <li>{renderRichText(t('forgot.step.passkey', { withIt }), bold)}</li>}
        <li>{renderRichText(t('forgot.step.find'), bold)}</li>
        <li>{renderRichText(t('forgot.step.fresh'), bold)}</li>
      </ol>
      <WhatElseGoes />
      <Footer>
        <Check checked={sure} onChange={setSure}>
          {t('forgot.ack')}
        </Check>
        <BigButton variant="bad" disabled={!sure} busy={removing} onClick={() => void remove()}>
          {removing ? t('forgot.removing') : t('forgot.remove')}
        </BigButton>
        <BigButton variant="plain" disabled={removing} onClick={close}>
          {t('forgot.keep')}
        </BigButton>
      </Footer>
    </BottomSheet>
  )
}
