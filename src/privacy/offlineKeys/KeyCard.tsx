/*
 * Shows a key as a QR code, as hidden text and through a copy button; the code and the copy carry
 * the text unchanged, and the grouping is for reading alone.
 */
import { Button } from '#app/ui/Button.tsx'
import { copySecretText } from '#app/ui/copySecretText.ts'
import { Pane } from '#app/ui/Pane.tsx'
import { QrCode } from '#app/ui/QrCode.tsx'
import { SecretText } from '#app/ui/SecretText.tsx'

import { useKeysT } from './texts.ts'

export function KeyCard({ text, label }: { text: string; label: string }) {
  const t = useKeysT()
  return (
    <Pane>
      <div className="z-stack">
        <b>{label}</b>
        <QrCode text={text} label={t('keys.qrAlt', { label })} paper />
        <div className="z-mono">
          <SecretText text={inGroups(text)} wrap="words" label={t('keys.hiddenLabel', { label })} />
        </div>
        <Button intent="ghost" onClick={() => void copySecretText(text)}>
          {t('keys.copy')}
        </Button>
      </div>
    </Pane>
  )
}

/** "quillane1-0a1b2c3d …": the prefix, then eight characters at a time. */
function inGroups(text: string): string {
  // Without a dash this is 0, so the prefix is empty and the whole text is grouped. A Quillane has
  // 72 digits after its dash, which makes nine groups.
  const at = text.indexOf('-') + 1
  return `${text.slice(0, at)}${(text.slice(at).match(/.{1,8}/g) ?? []).join(' ')}`
}
