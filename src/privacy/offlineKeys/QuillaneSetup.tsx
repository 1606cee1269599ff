/*
 * Makes a new Quillane, shows it, and hands its keys to onReady once the text has been typed or
 * scanned back.
 */
import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'

import { KeyCard } from './KeyCard.tsx'
import { KeyConfirm } from './KeyConfirm.tsx'
import { newQuillane } from './quillane.ts'
import { useKeysT } from './texts.ts'

export function QuillaneSetup({
  onReady,
  onCancel,
}: {
  onReady: (keys: ConfidentialKeys) => void
  onCancel: () => void
}) {
  const t = useKeysT()
  // The function itself is passed, so React makes the key on mounting and keeps it. Calling it
  // here would make another key on every render. Text and keys come from one secret and must stay
  // a pair, since onReady gets the keys while the person saves the text.
  const [{ text, keys }] = useState(newQuillane)
  return (
    <div className="z-group">
      <p className="z-text">{renderRichText(t('keys.quillaneIntro'), { b: (words) => <b>{words}</b> })}</p>
      <KeyCard text={text} label={t('keys.quillaneLabel')} />
      <WarningBox tone="bad">{t('keys.quillaneWarn')}</WarningBox>
      <KeyConfirm expected={text} placeholder="quillane1-…" onOk={() => onReady(keys)} />
      <BigButton variant="plain" onClick={onCancel}>
        {t('keys.back')}
      </BigButton>
    </div>
  )
}
